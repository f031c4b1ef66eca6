using System.Globalization;
using System.Reflection;

namespace Game;

/// <summary>
/// Wraps the platform's library. Each call is logged without its secrets. If it fails or there is no library, the error is logged
/// and the caller gets a harmless result.
/// </summary>
[NotReplaceable]
public class GuardedAdapter : DispatchProxy
{
    IOzriAdapter? library;

    public static IOzriAdapter Wrap(IOzriAdapter? library)
    {
        var adapter = Create<IOzriAdapter, GuardedAdapter>();
        ((GuardedAdapter)adapter).library = library;
        return adapter;
    }

    protected override object? Invoke(MethodInfo? targetMethod, object?[]? args)
    {
        if (OZRILog.IsEnabled(OZRILog.Level.Log))
            OZRILog.Log(string.Format(CultureInfo.InvariantCulture, LogAttributeOf(targetMethod!).Message, [.. (args ?? []).Select(HideSecrets)]));
        try
        {
            if (library == null)
                throw new DllNotFoundException("there is no library of the platform");
            return targetMethod!.Invoke(library, BindingFlags.DoNotWrapExceptions, null, args, null);
        }
        catch (Exception e)
        {
            OZRILog.LogError($"{targetMethod!.Name} with unknown error = \n{e.Message}\n{e.StackTrace}");
            var operation = LogAttributeOf(targetMethod);
            if (operation.ResultId != OZRIMethodID.METHODID_UNDEFINE)
            {
                OZRIMessageCenter.OnOZRIResult((int)operation.ResultId, new OZRIBaseResult
                {
                    MethodId = (int)operation.ResultId,
                    RetCode = (int)OZRIErrorCode.SYSTEM_ERROR,
                    RetMsg = e.Message,
                }.ToString());
            }
            return operation.Fallback ?? (targetMethod.ReturnType == typeof(bool) ? false : null);
        }
    }

    /// <summary>Only called when needed, because reading the attributes of all operations would slow down the start.</summary>
    static LogAsAttribute LogAttributeOf(MethodInfo operation) => operation.GetCustomAttribute<LogAsAttribute>()!;

    static object? HideSecrets(object? argument) => argument is string text ? Secrets.Hide(text) : argument;
}
