using Engine;
using Engine.Audio;

namespace Game;

/// <summary>A reference to a loaded sound bank. The bank is unloaded with its last reference.</summary>
[ForScripts]
public sealed class SoundBank : ObjectPoolItem<SoundBank>
{
    const string Folder = "Fmod/";
    const string Extension = ".bank";

    /// <summary>The number of references to each loaded bank.</summary>
    static readonly Dictionary<string, int> references = [];

    public string bankName { get; private set; } = "";

    public string BankPath { get; private set; } = "";

    /// <summary>When the last sound released the bank, in seconds of game time.</summary>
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
        if (references.TryGetValue(BankPath, out int count) && count > 1)
            references[BankPath] = count - 1;
        else if (references.Remove(BankPath))
            Banks.Unload(BankPath);
    }

    void LoadBank()
    {
        if (references.TryGetValue(BankPath, out int count))
        {
            references[BankPath] = count + 1;
            return;
        }
        BytesReader.ReadBytesFile(BankPath + Extension, out int read, isAsync: false, bankName, callback: null, isPrior: false);
        if (read < 1)
            Log.Error($"There is no sound bank {BankPath}");
        else if (Banks.Load(BankPath, BytesReader.Bytes.AsSpan(0, read)))
            references[BankPath] = 1;
    }
}
