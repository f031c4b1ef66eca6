namespace Game;

/// <summary>
/// The error codes of the update service. Each tells which module has failed, and determines the message that the player gets. From the
/// lowest bit on, a code consists of the actual code (20 bits), the kind of error (3), the first module (3) and the second module (4). For
/// downloads, the upper 4 bits of the actual code are the cause.
/// </summary>
[NotReplaceable]
public static class OOVRMobileErrorCodeCheck
{
    // Kinds of errors
    const int DownloadError = 1;
    const int SystemError = 2;
    const int ModuleError = 3;
    const int ArchiveError = 4;
    const int OtherDownloadError = 6;

    // Causes of download errors
    const int Timeout = 1;
    const int Network = 2;
    const int DownloadSystem = 5;

    // First modules
    const int VersionModule = 2;

    // Second modules
    const int VersionAction = 2;
    const int SourceAction = 6;

    /// <summary>The error codes of operating systems for a full disk.</summary>
    static readonly int[] noSpace = [28, 39, 112];

    public enum error_type
    {
        error_type_init,
        error_type_network,
        error_type_net_timeout,
        error_type_device_hasno_space,
        error_type_other_system_error,
        error_type_other_error,
        error_type_cur_version_not_support_update,
        error_type_can_not_sure,
        error_type_cur_net_not_support_update,
    }

    /// <summary>The server didn't respond in time.</summary>
    public static uint TimeoutCode => Compose(DownloadError, Timeout << 16);

    /// <summary>The downloaded content is wrong.</summary>
    public static uint WrongContentCode => Compose(ModuleError, actualCode: 1, VersionModule, SourceAction);

    /// <summary>The new program wasn't installed.</summary>
    public static uint NotInstalledCode => Compose(ModuleError, actualCode: 15, VersionModule, VersionAction);

    /// <param name="status">The HTTP status, or 0 without a response.</param>
    public static uint NetworkCode(int status) => Compose(DownloadError, Network << 16 | status & 0xFFFF);

    /// <param name="error">The operating system's error code.</param>
    public static uint SystemCode(int error) => Compose(SystemError, error & 0xFFFF);

    public static ErrorCodeInfo CheckOOVRErrorCode(uint code)
    {
        int actualCode = Bits(code, 0, 20);
        int kind = Bits(code, 20, 3);
        int first = Bits(code, 23, 3);
        int second = Bits(code, 26, 4);
        int downloadCause = Bits(code, 16, 4);
        if (downloadCause != Timeout && kind is DownloadError or OtherDownloadError)
            actualCode = Bits(code, 0, 16);
        var type = kind switch
        {
            DownloadError or OtherDownloadError => downloadCause switch
            {
                Timeout => error_type.error_type_net_timeout,
                Network => error_type.error_type_network,
                DownloadSystem => SystemType(actualCode),
                _ => error_type.error_type_other_error,
            },
            SystemError or ArchiveError => SystemType(actualCode),
            ModuleError when first == VersionModule => ModuleType(second, actualCode),
            _ => error_type.error_type_other_error,
        };
        return new ErrorCodeInfo(type, first, second, kind, actualCode, code);
    }

    static error_type SystemType(int actualCode) =>
        noSpace.Contains(actualCode) ? error_type.error_type_device_hasno_space : error_type.error_type_other_system_error;

    static error_type ModuleType(int second, int actualCode) => (second, actualCode) switch
    {
        (VersionAction, 15 or 16 or 17 or 22) => error_type.error_type_cur_version_not_support_update,
        (VersionAction, _) => error_type.error_type_network,
        (5, 4) => error_type.error_type_other_system_error,
        (5, 4006) or (10, 7 or 14 or 15) => error_type.error_type_cur_net_not_support_update,
        (SourceAction, _) => error_type.error_type_can_not_sure,
        _ => error_type.error_type_other_error,
    };

    static uint Compose(int kind, int actualCode, int first = 0, int second = 0) =>
        (uint)(actualCode | kind << 20 | first << 23 | second << 26);

    static int Bits(uint code, int start, int count) => (int)(code >> start & (1u << count) - 1);
}

/// <param name="m_nErrorType">The kind of message that the player gets.</param>
/// <param name="m_nInsideErrorType">The kind of error.</param>
/// <param name="m_nErrorCode">The actual code within the whole one.</param>
/// <param name="m_nLastCheckError">The whole code.</param>
public readonly record struct ErrorCodeInfo(
    OOVRMobileErrorCodeCheck.error_type m_nErrorType, int m_nFirstModule, int m_nSecondModule, int m_nInsideErrorType,
    int m_nErrorCode, uint m_nLastCheckError);
