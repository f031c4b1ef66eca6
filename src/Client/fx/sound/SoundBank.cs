using Engine;
using Engine.Audio;

namespace Game;

/// <summary>Keeps one bank of sounds loaded as long as it lives; a bank is unloaded when nobody holds it any more.</summary>
[ForScripts]
public sealed class SoundBank : ObjectPoolItem<SoundBank>
{
    const string Folder = "Fmod/";
    const string Ending = ".bank";

    /// <summary>How many hold each loaded bank.</summary>
    static readonly Dictionary<string, int> holders = [];

    public string bankName { get; private set; } = "";

    public string BankPath { get; private set; } = "";

    /// <summary>When the last sound let go of it, in seconds of game time.</summary>
    public float timeStemp { get; private set; }

    public static SoundBank New(string bankName)
    {
        var bank = ObjectPool<SoundBank>.New();
        (bank.bankName, bank.BankPath) = (bankName, Folder + bankName);
        bank.LoadBank();
        return bank;
    }

    public static void Delete(SoundBank bank) => ObjectPool<SoundBank>.Delete(bank);

    public void MakeTimeStemp() => timeStemp = (float)Clock.GameTime;

    public override void poolRecycle()
    {
        base.poolRecycle();
        if (holders.TryGetValue(BankPath, out int count) && count > 1)
            holders[BankPath] = count - 1;
        else if (holders.Remove(BankPath))
            Banks.Unload(BankPath);
    }

    void LoadBank()
    {
        if (holders.TryGetValue(BankPath, out int count))
        {
            holders[BankPath] = count + 1;
            return;
        }
        BytesReader.ReadBytesFile(BankPath + Ending, out int read, false, bankName, null, false);
        if (read < 1)
            Log.Error($"There is no sound bank {BankPath}");
        else if (Banks.Load(BankPath, BytesReader.Bytes.AsSpan(0, read)))
            holders[BankPath] = 1;
    }
}
