namespace Servers;

/// <summary>Lets a subject do something every so many seconds.</summary>
sealed class Beat(double length)
{
    double passed;

    /// <param name="seconds">So much time has passed since it was asked last.</param>
    public bool Comes(double seconds)
    {
        passed += seconds;
        if (passed < length)
            return false;
        passed = 0;
        return true;
    }

    /// <summary>It comes as soon as it is asked.</summary>
    public void Hasten() => passed = length;
}
