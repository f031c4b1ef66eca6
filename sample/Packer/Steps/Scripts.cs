/*
 * Checks the grammar of each Lua script and then adds its bytes unchanged to the folders of both
 * kinds of client. The check comes first, so a script with an error adds no assets.
 */
using Engine.Assets;
using Engine.Scripting;

namespace Packer.Steps;

/// <summary>Packs the folder "scripts". "Wnd/Login.lua" becomes the module "Wnd.Login".</summary>
sealed class Scripts : Step
{
    const string Folder = "scripts/";
    const string Extension = ".lua";

    /// <summary>32-bit and 64-bit clients read different folders.</summary>
    static readonly string[] targets = ["Common/1000/Lua/32Bit/", "Common/1000/Lua/64Bit/"];

    public override IEnumerable<Job> Find(SourceFolder content) =>
        content.In(Folder, Extension).Select(file => new Job(file.Path, [file], output => Pack(file, output)));

    static void Pack(SourceFile file, JobOutput output)
    {
        CheckGrammar(file);
        string chunk = file.Path[Folder.Length..^Extension.Length];
        foreach (string target in targets)
            output.AddAsset($"{target}{chunk}.bytes", AssetKind.Data, file.Bytes);
    }

    public static void CheckGrammar(SourceFile file)
    {
        // This must be a constant, because the pattern below compares the first part of the
        // message with it.
        const string name = "script";
        using var lua = new LuaEnv(new ExportedTypes());
        try
        {
            lua.Load(file.Bytes, name);
        }
        catch (LuaException e)
        {
            // The format is "script:12: message".
            string[] parts = e.Message.Split(':', 3);
            // Splitting into at most three parts keeps colons inside the message. Messages of
            // another form are reported whole, without a line.
            throw parts is [name, var line, var message] ? file.Error(message.Trim(), int.Parse(line)) : file.Error(e.Message);
        }
    }
}
