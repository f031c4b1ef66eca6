using Engine.Assets;
using Engine.Scripting;

namespace Packer.Steps;

/// <summary>The scripts below "scripts", as text; "Wnd/Login.lua" is required as "Wnd.Login".</summary>
sealed class Scripts : Step
{
    const string Folder = "scripts/";
    const string Ending = ".lua";

    /// <summary>Clients of either width look in a folder of their own.</summary>
    static readonly string[] targets = ["Common/1000/Lua/32Bit/", "Common/1000/Lua/64Bit/"];

    public override IEnumerable<Job> Find(SourceFolder content) =>
        content.In(Folder, Ending).Select(file => new Job(file.Path, [file], output => Pack(file, output)));

    static void Pack(SourceFile file, JobOutput output)
    {
        CheckGrammar(file);
        string chunk = file.Path[Folder.Length..^Ending.Length];
        foreach (string target in targets)
            output.AddAsset($"{target}{chunk}.bytes", AssetKind.Data, file.Bytes);
    }

    public static void CheckGrammar(SourceFile file)
    {
        const string name = "script";
        using var lua = new LuaEnv(new ExportedTypes());
        try
        {
            lua.Load(file.Bytes, name);
        }
        catch (LuaException e)
        {
            // "script:12: what is wrong"
            string[] parts = e.Message.Split(':', 3);
            throw parts is [name, var line, var message] ? file.Error(message.Trim(), int.Parse(line)) : file.Error(e.Message);
        }
    }
}
