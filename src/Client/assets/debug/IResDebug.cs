namespace Game;

/// <summary>Writes the asset module's log and runs its checkers.</summary>
public interface IResDebug
{
    bool CheckerWorkStatus();

    /// <param name="record">Also keep the line for <see cref="SaveLog2Disk"/>.</param>
    void PrintLog(string text, bool record);

    void SaveLog2Disk(string path);

    /// <summary>Lets all checkers look at something; what they find goes to the log.</summary>
    void Check<T>(T target);

    void AddChecker(IResChecker? checker);

    void OnApplicationQuit();
}

/// <summary>Looks at things of its kind and tells what is wrong; an empty text is nothing.</summary>
public interface IResChecker
{
    string Check<T>(T target);

    string OnApplicationQuit();
}
