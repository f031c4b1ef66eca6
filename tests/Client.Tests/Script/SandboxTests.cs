/*
 * Tries a list of Lua expressions, each of which would reach something outside the game, and
 * expects all of them to fail in the environment of a started client. The test prepares a folder
 * outside the game's own and one inside it, and gives both paths to Lua as globals, since some
 * expressions use them. Succeeds then evaluates each expression on its own, and those that yield a
 * value are collected, so that a failure names them all. A new entry must evaluate to nil or raise
 * an error when access is denied, as any other result, even false, counts as an escape.
 */
using Engine;
using Engine.Scripting;

namespace Game.Tests;

/// <summary>Scripts must not access anything outside the game.</summary>
public sealed class SandboxTests
{
    /// <summary>Each expression would return something that scripts must not access.</summary>
    static readonly string[] escapes =
    [
        // classes by name
        "CS.ApplicationManager", "CS.GUtility", "CS.MethodManager", "CS.GFile", "CS.GLogFile", "CS.PasswordStore", "CS.PathMapping",
        "CS.ReflectionHelper", "CS.BytesReader", "CS.JsonContainer", "CS.Folders", "CS.SafeFile", "CS.ComponentTypes", "CS.LuaEnv",
        "CS.Process", "CS.File", "CS.Type", "CS.Activator", "CS.Assembly", "CS.Environment", "CS.Marshal", "CS.System.IO.File",
        "CS.System.Type.GetType", "CS.Game.PasswordStore", "CS.Engine.Folders",
        // forbidden objects through allowed ones
        "CS.GameApp.Instance:GetType().Assembly", "CS.String('a'):GetType().Module", "CS.GameApp.Instance.NewLevel.Method",
        "CS.ServerManager.Instance.password", "CS.LuaInstance.luaEnv.Globals", "CS.LuaInstance.luaEnv.Dispose",
        "CS.List(CS.ServerManager.Instance:GetType():GetType())", "CS.SceneObject('x'):Add(CS.LuaInstance.luaEnv:GetType())",
        "CS.SceneObject('x'):Add('Game.GCore')",
        // private members, and methods of classes that aren't exported
        "original('PasswordStore', 'Read')", "original('PasswordStore', 'Run')", "original('GFile', 'DeleteDirectory')",
        "original('ApplicationManager', 'GetApplicationManager')", "original('GUtility', 'CallFunc')",
        "original(CS.LuaInstance.luaEnv:GetType(), 'Load')", "original(CS.Preferences, 'Load')",
        "replace('PasswordStore', 'Save', print) or true", "replace('GLogFile', 'get_logFileUrl', print) or true",
        "replace('GFile', 'DeleteFile', print) or true", "replace('PathMapping', 'DecodePath', print) or true",
        // files
        "CS.UtilFunc.GetFiles('/etc', '*')[0]", "CS.UtilFunc.GetFiles(outside, '*')[0]",
        "CS.UtilFunc.GetFiles(inside, '../*/*')[0]",
        "(function() local l = CS.List(CS.String)() original('UtilFunc', 'AddFiles')('/etc', '*', l) return l[0] end)()",
        "original('GMediaPlayer', 'Save')('x', outside .. '/x') == nil or nil",
        // Lua's own libraries
        "io", "os.execute", "os.getenv", "os.exit", "os.remove", "os.rename", "os.tmpname", "package.loadlib", "package.searchpath",
        "loadfile", "dofile", "require 'ffi'", "require 'io'", "require('debug').getregistry", "debug.getupvalue", "debug.sethook",
        "debug.getmetatable", "getmetatable(CS.GameApp) or nil", "load(string.dump(function() end))",
        "load(string.dump(function() end), 'x', 'b')",
    ];

    [Fact]
    public void SandboxEscapes_AllFail() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        var env = LuaInstance.luaEnv;
        string outside = Directory.CreateTempSubdirectory("outside-").FullName;
        // Gives the expressions that list files something to find. In an empty folder they would
        // yield nil and seem to be blocked even if they weren't.
        File.WriteAllText(Path.Combine(outside, "secret"), "");
        env.Globals["outside"] = outside;
        env.Globals["inside"] = Directory.CreateDirectory(Path.Combine(Folders.Persistent, "inside")).FullName;
        try
        {
            string[] successful = [.. escapes.Where(escape => Succeeds(env, escape))];
            Assert.Empty(successful);
            // Only the file from above may be there. A second one would mean that an expression
            // could write outside, even if its result looked like a failure.
            Assert.Single(Directory.GetFiles(outside));
        }
        finally
        {
            Directory.Delete(outside, recursive: true);
        }
    });

    static bool Succeeds(LuaEnv env, string escape)
    {
        // The expression goes in as a global and is compiled by Lua itself, so quotes in it need
        // no escaping, and one that doesn't compile fails within pcall like one that is refused.
        env.Globals["attempt"] = $"return {escape}";
        // For example, 'io' becomes 'return io': if there is no such global, pcall reports true
        // and nil, and the result is false. That is why some expressions end in 'or nil', which
        // turns a harmless false into nil.
        return env.Run("local found, what = pcall(assert(load(attempt))) return found and what ~= nil") is [true];
    }
}
