namespace Game;

/// <summary>Logs messages of the asset module and runs its checkers.</summary>
public interface IResDebug
{
    /// <summary>The game never calls this.</summary>
    bool CheckerWorkStatus();

    /// <param name="record">Also keep the line for <see cref="SaveLog2Disk"/>.</param>
    void PrintLog(string text, bool record);

    void SaveLog2Disk(string path);

    /// <summary>Runs all checkers and logs the errors they find.</summary>
    void Check<T>(T target);

    void AddChecker(IResChecker? checker);

    void OnApplicationQuit();
}

/// <summary>Checks an object. Returns an error message, or an empty string.</summary>
public interface IResChecker
{
    string Check<T>(T target);

    string OnApplicationQuit();
}
