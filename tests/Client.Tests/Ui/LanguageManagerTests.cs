/*
 * Checks where LanguageManager finds a text and how it reacts to a change of language. For a key,
 * it looks into the language's file first, then into the table's column, and falls back to the key
 * itself. Start builds the common setting: small asset files, two table rows, the game and the
 * chosen language, in this order. Tests that need the game's real texts call Headless.Start
 * instead. Changing CurLanguage also updates components that already exist, where a text for a
 * single place has priority.
 */
using System.Xml.Linq;
using Engine;
using Engine.Graphics;
using Engine.Text;
using Engine.Ui;
using PallixResource;

namespace Game.Tests;

public sealed class LanguageManagerTests
{
    /// <summary>A language file in the packer's format. The text of "long" has two lines.</summary>
    const string English = "english\r\n\r\n\r\n\r\n\r\n\r\n\r\n\r\n\r\n"
        + "key \"gold\"\r\n1\r\ntext \"Gold: #STR0# (#STR1#), #STR0#\"\r\n\r\n\r\n"
        + "key \"long\"\r\n2\r\ntext \"He says \"yes\"\r\nand goes\"\r\n\r\n\r\n"
        + "key \"7\"\r\n3\r\ntext \"from the file\"\r\n\r\n\r\n";

    /// <summary>
    /// The name is a path of package, component, child and property, which matches the Sign that is
    /// built in TextForASinglePlace_ReplacesTheUsualOne.
    /// </summary>
    const string WindowTexts = "<resources><string name='Camp/Sign/title.text'>short</string></resources>";

    static LanguageManager Texts => LanguageManager.Instance;

    [Fact]
    public void TextInTheLanguageFile_HasPriorityOverTheTable() => FreshClient.Run(static () =>
    {
        Start();
        // GetText groups the digits of a number, 2500 becoming 2,500, and fills both places of
        // #STR0#.
        Assert.Equal("Gold: 2,500 (k), 2,500", Texts.GetText("gold", 2500, "k"));
        // Here the arguments stay as they are: no comma, and "7" isn't replaced by the text with
        // that key.
        Assert.Equal("Gold: 2500 (7), 2500", Texts.GetTextNotParseValue("gold", 2500, "7"));
        // "7" is a key, so its text is inserted. #STR1# has no argument and stays visible.
        Assert.Equal("Gold: from the file (#STR1#), from the file", Texts.GetText("gold", "7"));
        // Quotes inside the text survive, and the line break \r\n becomes \n.
        Assert.Equal("He says \"yes\"\nand goes", Texts.GetText("long"));
        // 8 is only in the table, and 9 is nowhere, so the key itself is returned.
        Assert.Equal("eight", Texts.GetText(8));
        Assert.Equal("9", Texts.GetText(9));
        // The prefix is cut off, and the rest isn't looked up, although "gold" is a key.
        Assert.Equal("gold", Texts.GetText("[@dont_translate]gold"));
    });

    /// <summary>Players can choose the key of a text as their name. Others must not read that text instead.</summary>
    [Fact]
    public void PlayerNamedLikeATextKey_IsShownUnchanged() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        Assert.Equal("85001 invites you to join login.elsewhere.",
            LuaInstance.luaEnv.Run("return require 'Text'('guild.invites', '85001', 'login.elsewhere')")[0]);
    });

    [Fact]
    public void ChosenLanguage_IsReportedAndSaved() => FreshClient.Run(static () =>
    {
        Start();
        var received = new List<object?>();
        GameApp.Instance.AddEventListener(GameMessage.Game_Language_Changed, e => received.Add(e.Data));
        Texts.CurLanguage = GameLanguage.japanese;
        Texts.CurLanguage = GameLanguage.japanese;
        // The second, equal assignment raises no event.
        Assert.Equal([GameLanguage.japanese], received);
        Assert.Equal(("ja", 0.2f), (Texts.CurLanguageCode, Texts.CurTalkSpeed));
        // There is no Japanese file of texts, so 7 comes from the table, and "gold", which isn't
        // there, returns its key.
        Assert.Equal(("seven", "gold"), (Texts.GetText(7), Texts.GetText("gold")));
        Assert.Equal((int)GameLanguage.japanese, Preferences.GetInt("GameLanguage"));

        // The saved language has no file, so the next start uses English.
        Texts.InitGameLanguage();
        // Compares seven characters, because the rest still has the unfilled #STR1#.
        Assert.Equal("Gold: 1", Texts.GetText("gold", 1)[..7]);
    });

    /// <summary>Missing texts would appear in Chinese, because the table has no column for German.</summary>
    [Fact]
    public void SampleWorld_HasAllTextsInGerman() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        Headless.Until(() => GameApp.bInitialed);
        Texts.CurLanguage = GameLanguage.german;
        var rows = DBManager.Getinstance().GetRestextList().Rows;
        Assert.NotEmpty(rows);
        // Equality with the Chinese column means that a text is missing. The English texts are
        // selected to make a failure readable.
        Assert.Empty(rows.Where(static row => Texts.GetText(row.ID) == row.Chinese).Select(static row => row.English));
    });

    /// <summary>Texts must look the same on all computers, whatever fonts are installed there.</summary>
    [Fact]
    public void GameFont_UsesNoStylesOfInstalledFonts() => FreshClient.Run(static () =>
    {
        const string Upright = "AveriaSerifGWF-Regular.ttf", Italic = "AveriaSerifGWF-Italic.ttf";
        string? home = Environment.GetEnvironmentVariable("HOME");
        // Must be computed before Folders.Packaged changes, because Install and Register still
        // read from the real folder.
        string fonts = Path.Combine(Folders.Packaged, "fonts");
        Folders.Packaged = Path.Combine(Folders.Persistent, "game");
        Install(Upright, Path.Combine(Folders.Packaged, "fonts"));
        Install(Italic, Path.Combine(Folders.Persistent, ".fonts"));
        Install("Loma.ttf", Path.Combine(Folders.Persistent, ".fonts"));
        // From here on, Loma and the italic file count as installed for this user. The variable
        // belongs to the whole process, so finally restores it.
        Environment.SetEnvironmentVariable("HOME", Folders.Persistent);
        try
        {
            // The installed fonts can be used, but don't add an italic style to the game's font.
            float upright = Width("Averia Serif GWF", italic: false);
            // Another width proves that Loma was found and not replaced by the game's font.
            Assert.NotEqual(upright, Width("Loma", italic: false));
            Assert.Equal(upright, Width("Averia Serif GWF", italic: true));

            // The italic style would have another width.
            Fonts.Register("Italic", Path.Combine(fonts, Italic));
            Assert.NotEqual(upright, Width("Italic", italic: true));
        }
        finally
        {
            Environment.SetEnvironmentVariable("HOME", home);
        }

        void Install(string file, string folder)
        {
            Directory.CreateDirectory(folder);
            File.Copy(Path.Combine(fonts, file), Path.Combine(folder, file));
        }

        static float Width(string font, bool italic)
        {
            var layout = new TextLayout();
            layout.SetText("What the night brings", new TextStyle { Font = font, Size = 20, Italic = italic });
            return layout.Size.X;
        }
    });

    [Fact]
    public void TextForASinglePlace_ReplacesTheUsualOne() => FreshClient.Run(static () =>
    {
        Start();
        GameApp.Instance.FairyManager.BeforeInit();
        var writer = new PackageWriter("Camp");
        writer.Add(XElement.Parse(
            "<component name='Sign'><text name='title' text='usual'/><text name='hint' text='usual'/></component>"));
        UIPackage.AddPackage(writer.Write().Description, NoPictures);
        var sign = (GComponent)UIPackage.CreateObject("Camp", "Sign")!;
        GRoot.Instance.AddChild(sign);
        Texts.CurLanguage = GameLanguage.japanese;
        // WindowTexts names the title but not the hint, so the hint keeps the package's text.
        Assert.Equal(("short", "usual"), (sign.GetChild("title")!.Text, sign.GetChild("hint")!.Text));
        Texts.CurLanguage = GameLanguage.english;
        Assert.Equal("usual", sign.GetChild("title")!.Text);
        Texts.CurLanguage = GameLanguage.japanese;

        // Images that contain text also depend on the language. If a language has no such image, the first language's is used.
        var loader = new AsyncLoader();
        // Start adds shop/open.png for Japanese; there is no closed.png.
        foreach (var (name, language) in new[] { ("Open", "japanese"), ("Closed", "chinese_s") })
        {
            loader.LoadWithLanguage("Shop", name);
            Assert.Equal($"language/{language}/shop/{name.ToLowerInvariant()}.png", loader.Url);
        }

        static Texture? NoPictures(string package, string name, string extension, Type type, out DestroyMethod destroyMethod)
        {
            destroyMethod = DestroyMethod.None;
            return null;
        }
    });

    [Fact]
    public void DamagedFile_IsNamedInTheLog() => FreshClient.Run(static () =>
    {
        Start();
        Texts.CurLanguage = GameLanguage.korean;
        Assert.Contains("korean", Assert.Single(Headless.Errors));
        // Row 8 has no Korean text. The result is then empty, unlike the key that a missing row
        // gives.
        Assert.Equal("", Texts.GetText(8));

        bool added = false;
        GameApp.Instance.FairyManager.AddPackage("Camp", "Camp", () => added = true);
        Assert.Contains("Camp_fui.bytes is damaged", Assert.Single(Headless.Errors));
        Assert.False(added);
    });

    [Fact]
    public void InvalidLanguageOrTable_DoesNotStopTheGame() => FreshClient.Run(static () =>
    {
        // 99 must be saved before Start, which reads the language at its end.
        Preferences.Set("GameLanguage", 99);
        Start(withTable: false);
        Assert.Equal(GameLanguage.english, Texts.CurLanguage);
        Assert.Contains("Some texts are missing", Headless.Errors[0]);
        Assert.Equal("from the file", Texts.GetText(7));
    });

    /// <summary>
    /// Prepares files, rows, game and language in an order that matters: InitGameLanguage reads
    /// what the steps before it provide. Without a table, the file is stored under another name,
    /// and the rows for 7 and 8 are left out.
    /// </summary>
    static void Start(bool withTable = true)
    {
        AssetFolders.Start(
            ("language/1000:language/1000/english.txt", English),
            ("language/1000:language/1000/korean.txt", "no texts"),
            ("language/1000:language/1000/japanese.xml", WindowTexts),
            ("language/shop:language/japanese/shop/open.png", ""),
            ("uisetting/camp:ui/camp/uisetting/camp_fui.bytes", "no package"),
            ($"common/1001:common/1001/config/{(withTable ? "restextlist" : "another")}.bytes", "\0\0\0\0"));
        if (withTable)
        {
            var texts = DBManager.Getinstance().GetRestextList().dictTable;
            texts[7L] = new Restext { ID = 7, Japanese = "seven" };
            texts[8L] = new Restext { ID = 8, English = "eight" };
        }
        GCore.Instance!.GCoreStart(new GameApp());
        Texts.InitGameLanguage();
    }
}
