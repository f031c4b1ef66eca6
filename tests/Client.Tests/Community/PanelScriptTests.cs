/*
 * Runs Lua code inside a real panel to test the functions that its scripts can call. Run packs the
 * lines of a test into the function ZorvathSDKShow of an encrypted Main.lua, installs it as the
 * packaged panel and opens it. The script ends by calling report, which stores a string in the
 * dictionary that was passed to Init. Run steps the game until that string is there and compares
 * it with the expected one. A failed Lua assert before the report therefore fails the test as
 * well.
 */
using System.Net;
using System.Net.Sockets;
using System.Text;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Tests;
using Servers;

namespace Game.Tests;

/// <summary>The functions that any community panel can use in its scripts.</summary>
public sealed class PanelScriptTests
{
    /// <summary>
    /// Paths with and without the panel's folder in front name the same file, as the two writes to
    /// a.txt show. Deserialize takes the name of a file or the serialized text itself, and gives
    /// nil for an unknown name. The values include a byte that isn't valid UTF-8 and infinity, each
    /// as a key and as a value. Paths outside the folder look as if nothing were there, while
    /// reading, writing, copying in either direction and file requests raise errors.
    /// </summary>
    [Fact]
    public void Scripts_OnlyReachThePanelsFiles() => FreshClient.Run(static () => Run("""
        local io, utils = CS.FileIO, CS.Utils
        io.WriteAllText(folder .. 'notes/a.txt', 'one\n')
        io.AppendAllText('notes/a.txt', 'two')
        assert(io.ReadAllLines(folder .. 'notes/a.txt')[1] == 'two')
        io.CreateDirectoryByFilePath 'notes/deep/b.png'
        io.WriteAllBytes('notes/deep/b.png', 'b')
        io.CopyDirectory('notes', 'copy', { '.png' })
        assert(io.FileExists 'copy/deep/b.png' and not io.FileExists 'copy/a.txt')
        io.CopyDirectory('notes', 'copy')
        assert(io.ReadAllText 'copy/a.txt' == 'one\ntwo')
        io.DelDirectory 'notes'
        assert(not io.DirectoryExists 'notes')
        utils.Serialize('saved', { name = 'Wren', list = { 1, 2 } })
        assert(utils.Deserialize('saved').list[2] == 2)
        assert(utils.Deserialize(io.ReadAllText 'saved').list[2] == 2)
        for _, value in ipairs { 'text', '\255', 7, 0.5, 1 / 0, true } do
          utils.Serialize('saved', { [value] = { value } })
          assert(utils.Deserialize('saved')[value][1] == value)
          utils.Serialize('saved', value)
          assert(utils.Deserialize(io.ReadAllText 'saved') == value)
        end
        assert(CS.LuaCrypt.Decrypt(CS.LuaCrypt.Encrypt 'secret') == 'secret')
        assert(not utils.Deserialize 'nothing' and not utils.Deserialize(nil))

        local outside = { '../preferences.json', folder .. '../preferences.json', '/etc/hostname', '..' }
        for _, path in ipairs(outside) do
          assert(not io.FileExists(path) and not io.DirectoryExists(path))
          assert(not pcall(io.ReadAllText, path) and not pcall(io.WriteAllText, path, ''))
          assert(not pcall(io.CopyDirectory, path, 'copy') and not pcall(io.CopyDirectory, 'copy', path))
          assert(not pcall(CS.HttpHelper.Request, manager, 'file://' .. path, 0, nil, print, 'TEXT'))
        end

        io.CopyFileFromStreamingAssets('version.txt', 'copied', function()
          io.ReadAllTextFromStreamingAssets('uniq.txt', function(text) report(io.ReadAllText 'copied' .. text) end)
        end)
        """, "1 marker")); // the contents of version.txt and uniq.txt

    [Fact]
    public void Scripts_CanDownloadAndShowImages() => FreshClient.Run(static () =>
    {
        using var server = new Echo();
        server.Start();
        // Each request starts in the callback of the one before, so text and bytes are still in
        // reach at the end, where they are joined to the expected result. While the image is in
        // use, the sprite is destroyed if the last argument is true, and its texture goes with it.
        // Repeating that call on the destroyed sprite still gives true. Asking for 560 by 560
        // pixels gives nil, because the file doesn't fit that size.
        Run($$"""
            local http, helper = CS.HttpHelper, CS.LuaHelper
            http.PostRaw(manager, '{{server.Url}}/echo', '{"a":5}', function(text)
              http.Request(manager, '{{server.Url}}/echo', http.MethodType.GET, { b = 6 }, function(bytes)
                http.GetASTCTexture(manager, '{{server.Url}}/smile', 56, 56, function(smile)
                  local object = CS.SceneObject('Smile', manager.Transform)
                  local image = object:Add(CS.Image)
                  CS.Utils.ChangeSprite(object, CS.UITexture(smile))
                  assert(image.Texture.Native == smile and not helper.IsDestroyed(smile))
                  assert(not helper.DestoryUnusedSprite(image.Texture, object, false))
                  assert(helper.DestoryUnusedSprite(image.Texture, object, true) and helper.IsDestroyed(smile))
                  assert(helper.IsDestroyed(image.Texture) and helper.DestoryUnusedSprite(image.Texture, object, true))
                  http.GetASTCTexture(manager, '{{server.Url}}/smile', 560, 560, function(tooLarge)
                    assert(not tooLarge)
                    report(text .. bytes)
                  end)
                end)
              end, http.DownloadHanlderType.kHttpBYTE)
            end, 'TEXT')
            assert(helper.FilterEmoji 'a😀☺♔♓' == 'a♓')
            assert(CS.Utils.MD5Encrypt 'abc' == '900150983cd24fb0d6963f7d28e17f72')
            manager:SetFont 'Some'
            assert(manager:GetFont() == 'Some')
            assert(helper.CreateLuaTable(manager:GetUserData()).name == 'Wren')
            """, """{"a":5}{"got":1}""");
    });

    [Fact]
    public void RequestsOfScripts_SendTheUserAgent() => FreshClient.Run(static () =>
    {
        // Port 0 lets the system choose a free port, which LocalEndpoint then contains. A plain
        // listener is used so that the test can see the header as it was sent.
        using var listener = new TcpListener(IPAddress.Loopback, 0);
        listener.Start();
        _ = Task.Run(async () =>
        {
            using var client = await listener.AcceptTcpClientAsync();
            using var request = new StreamReader(client.GetStream());
            string line;
            do
                line = (await request.ReadLineAsync())!;
            while (!line.StartsWith("User-Agent: ", StringComparison.Ordinal));
            // Sends the header line back as the body. ASCII encoding writes one byte per
            // character, so the length of the line is also the content length.
            await client.GetStream().WriteAsync(Encoding.ASCII.GetBytes($"HTTP/1.1 200 OK\r\nContent-Length: {line.Length}\r\n\r\n{line}"));
            // Waits until the client ends the connection. Closing it earlier, with unread input,
            // could reset it before the response has arrived.
            await request.ReadToEndAsync();
        });
        // A header such as "Game / PC(v1.2)(ZorvathSDK) / PC " matches. For any other, match gives
        // nil, and "known" is not reported.
        Run($$"""
            CS.HttpHelper.Request(manager, 'http://{{listener.LocalEndpoint}}/', 0, nil, function(text)
              report(text:match '^User%-Agent: (%a+ / .+%(v[%d.]+%)%(ZorvathSDK%) / PC) ' and 'known')
            end, 'TEXT')
            """, "known");
    });

    /// <summary>
    /// From starts at x = 0 and To at x = 200, both 100 wide. Pressing at 50 raises no event. The
    /// move to 60 begins the drag, and the move to 250 continues it above To. On release, To gets
    /// the drop before From gets the end, so the report in OnEndDrag contains all events. The
    /// OnDrop of From would add "wrong".
    /// </summary>
    [Fact]
    public void LuaTable_ReceivesDragsAndFixedUpdates() => FreshClient.Run(static () => Run("""
        local function addObject(name, x, table)
          local object = CS.SceneObject(name, manager.Transform)
          object:Add(CS.Area):Place(CS.Vector2(0, 0), CS.Vector2(100, 100), CS.Vector2(x, 0))
          object:Add(CS.Panel):Paint(CS.KitColors.Paper)
          CS.LuaComponent.Add(object, table)
          assert(CS.LuaComponent.Get(object, table) == table and not CS.LuaComponent.Get(object, {}))
        end
        local events, steps = {}, 0
        local function record(name) return function(_, input) table.insert(events, name .. math.tointeger(input.X)) end end
        addObject('From', 0, {
          OnBeginDrag = record 'begin', OnDrag = record 'drag', OnDrop = record 'wrong',
          OnEndDrag = function(_, input)
            record 'end' (_, input)
            report(table.concat(events, ' ') .. (steps > 0 and ' stepped' or ''))
          end,
        })
        addObject('To', 200, { OnDrop = record 'drop', FixedUpdate = function() steps = steps + 1 end })
        """, "begin60 drag60 drag250 drop250 end250 stepped")); // the positions to which Run drags the pointer

    /// <summary>Runs a script when the panel opens, and checks the result that it reports.</summary>
    static void Run(string script, string expected)
    {
        Headless.Prepare();
        Folders.Packaged = Path.Combine(Folders.Persistent, "packaged");
        WriteFile("uniq.txt", " marker");
        WriteFile("version.txt", "1");
        // The digest 0 is enough, because packaged files are installed without comparing it.
        WriteFile("files.txt", "lua/Main.lua\t0\n");
        // Defines the globals that the scripts use: manager, report and folder, which the panel
        // passes to ZorvathSDKMain. With two dollar signs, single braces stay Lua tables and
        // double ones insert the script.
        WriteFile("lua/Main.lua", LuaCrypt.Encrypt($$"""
            manager = CS.SDKManager.Instance
            function report(result) manager:GetConfigs():set_Item('result', result) end
            function ZorvathSDKMain(panelFolder) folder = panelFolder end
            function ZorvathSDKShow()
            {{script}}
            end
            function ZorvathSDKClose() end
            """));
        var window = new ScriptedWindow(1280, 720, new NullGpu());
        Screen.Open(window);
        var panel = SDKManager.Instance;
        // The script's GetConfigs reaches this same dictionary, which is how the result gets back
        // to the test.
        var configs = new Dictionary<string, string>();
        panel.Init(configs, null);
        panel.SetUserData(new() { ["openid"] = "1", ["name"] = "Wren", ["gameToken"] = "", ["portrait"] = "", ["channelID"] = "" });
        Headless.StepUntil(panel.IsReady);
        Assert.True(panel.Show(), string.Join('\n', Headless.Errors));
        GameLoop.Step();
        GameLoop.Step();

        // Drags the pointer. Only one of the scripts reacts to that.
        var drag = new[]
        {
            (InputKind.PointerDown, 50), (InputKind.PointerMove, 60), (InputKind.PointerMove, 250), (InputKind.PointerUp, 250),
        };
        foreach (var (kind, x) in drag)
        {
            // Each event gets a frame of its own, so that the moves to 60 and 250 are seen as
            // separate drags.
            window.Enqueue(new InputEvent(kind, x, Y: 50, Code: 1, Clicks: 1));
            GameLoop.Step();
        }
        // Scripts that download something report many frames after Show has returned.
        Headless.StepUntil(() => configs.ContainsKey("result"));
        Assert.Equal(expected, configs["result"]);
        panel.Close();
        World.Clear();
        Screen.Close();

        static void WriteFile(string name, string text) =>
            AssetFolders.PutFile(Folders.Packaged, PanelFiles.Packaged + name, Encoding.UTF8.GetBytes(text));
    }

    sealed class Echo : JsonServer
    {
        /// <summary>
        /// The handlers are added before the server starts, so that no request can come too early.
        /// A posted body is returned as it is, while GET gets a fixed answer that ignores the
        /// query.
        /// </summary>
        public override void Start(int port = 0)
        {
            On("/echo", static request => request);
            OnGet("/echo", static () => new { got = 1 });
            base.Start(port);
        }

        protected override byte[]? Find(string path) => path != "/smile" ? null : File.ReadAllBytes(
            Path.Combine(PictureCheck.Repository, "tests/Engine.Tests/Graphics/smile.astc"));
    }
}
