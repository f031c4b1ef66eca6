using Engine;

namespace Game;

/// <summary>The encryption of table files.</summary>
[NotReplaceable]
public static class TableCipher
{
    /// <summary>32 hexadecimal digits. The preferences can replace the key of the sample world.</summary>
    public static readonly string Key = Preferences.GetText("TableKey", "7E1B4C0D92A85F3366D0C1E8B7FA2945");

    public static readonly string StartVector = Preferences.GetText("TableStartVector", "30C95A7F1E84D2B6A90F6B3C58E7D114");

    public static NetCrypte New()
    {
        var cipher = new NetCrypte { pkgLen = 4 };
        cipher.setIV(StartVector);
        cipher.setKey(Key);
        return cipher;
    }
}
