using System.Globalization;
using System.Reflection;

namespace Game;

/// <summary>
/// Stands between the game and the platform's library, for all its operations alike: each call is logged without its secrets,
/// and one that fails, or finds no library, is logged too and gives a harmless answer.
/// </summary>
[NotReplaceable]
public class GuardedAdapter : DispatchProxy
{
    IOzriAdapter? library;

    public static IOzriAdapter Around(IOzriAdapter? library)
    {
        var made = Create<IOzriAdapter, GuardedAdapter>();
        ((GuardedAdapter)made).library = library;
        return made;
    }

    protected override object? Invoke(MethodInfo? targetMethod, object?[]? args)
    {
        if (OZRILog.Shows(OZRILog.Level.Log))
            OZRILog.Log(string.Format(CultureInfo.InvariantCulture, Find(targetMethod!).Line, [.. (args ?? []).Select(Harmless)]));
        try
        {
            if (library == null)
                throw new DllNotFoundException("there is no platform here");
            return targetMethod!.Invoke(library, BindingFlags.DoNotWrapExceptions, null, args, null);
        }
        catch (Exception e)
        {
            OZRILog.LogError($"{targetMethod!.Name} with unknown error = \n{e.Message}\n{e.StackTrace}");
            var operation = Find(targetMethod);
            if (operation.Answers != OZRIMethodID.METHODID_UNDEFINE)
            {
                OZRIMessageCenter.OnOZRIResult((int)operation.Answers, new OZRIBaseResult
                {
                    MethodId = (int)operation.Answers,
                    RetCode = (int)OZRIErrorCode.SYSTEM_ERROR,
                    RetMsg = e.Message,
                }.ToString());
            }
            return operation.Otherwise ?? (targetMethod.ReturnType == typeof(bool) ? false : null);
        }
    }

    /// <summary>Only for calls that are logged or fail: to read it for every operation would hold up the game's start.</summary>
    static SaysAttribute Find(MethodInfo operation) => operation.GetCustomAttribute<SaysAttribute>()!;

    static object? Harmless(object? argument) => argument is string text ? Secrets.Hide(text) : argument;
}
