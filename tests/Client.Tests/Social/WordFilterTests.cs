/*
 * Checks word filtering at three levels: the search for many words at once, the MaskWord
 * functions, and the chat and character names of a client in a room. The search test compares
 * StringSearch with a slow but simple reference, while the other tests run inside FreshClient.Run.
 * MaskWord keeps its dictionaries between calls, so the order of its calls matters: a result
 * depends on which IInit or ICreateSelfDict came before. The chat tests wait until the channel is
 * ready, send their lines, and compare what arrives in the channel, which a local Said() collects.
 */
using Servers;
using Tovrin;

namespace Game.Tests;

public sealed class WordFilterTests
{
    [Fact]
    public void SearchForManyWords_FindsTheSameAsSingleSearches()
    {
        // Matches are ordered by where they end, and the longer one comes first if two end
        // together. In "ushers", "she" (start 1) and "he" (start 2) both end after the fourth
        // letter, and "hers" ends after the sixth.
        var search = new StringSearch(["he", "she", "his", "hers"]);
        Assert.Equal([new(1, "she"), new(2, "he"), new(2, "hers")], search.FindAll("ushers"));
        Assert.Equal(new StringSearchResult(1, "she"), search.FindFirst("ushers"));
        // The text stops in the middle of "she", so a partial match at the end must not be
        // reported.
        Assert.Equal(StringSearchResult.Empty, search.FindFirst("ush"));

        // The fixed seed makes a failing round repeatable.
        var random = new Random(5);
        for (int round = 0; round < 300; round++)
        {
            // Words of one to four letters from an alphabet of three overlap and contain each
            // other often. Duplicates are removed because the query below would list a match once
            // per copy of the word.
            string[] words = [.. Enumerable.Range(0, 12).Select(_ => Text(random.Next(1, 5))).Distinct()];
            string text = Text(60);
            // The reference tries each word as the ending of each prefix of the text. With end 4
            // and the word "she", the match starts at 4 - 3 = 1. Sorting by length gives the order
            // that FindAll has to keep for matches with a common end.
            var expected = from end in Enumerable.Range(1, text.Length)
                           from word in words.OrderByDescending(word => word.Length)
                           where text[..end].EndsWith(word, StringComparison.Ordinal)
                           select new StringSearchResult(end - word.Length, word);
            Assert.Equal(expected, new StringSearch(words).FindAll(text));
        }

        string Text(int length) => string.Concat(Enumerable.Range(0, length).Select(_ => "abc"[random.Next(3)]));
    }

    [Fact]
    public void OffensiveWords_AreMaskedEvenWithoutTheService() => FreshClient.Run(static () =>
    {
        string file = Path.Combine(Engine.Folders.Persistent, "words.txt");
        string masked = "";
        // Before the first IInit there is no dictionary to use, so the call returns an error code
        // instead of a count.
        Assert.Equal(MaskWord.kInitializeError, MaskWord.IReplaceWord("fuck", ref masked));
        using (var world = new TestWorld())
        {
            string url = world.Servers.Login.Url + "/maskword";
            world.Servers.Login.Faults = new Faults { Corrupt = 1 }; // All responses are damaged.
            // The damaged response makes IInit fail and leaves no file behind, yet masking works
            // afterwards, as the next lines show.
            Assert.Equal(MaskWord.kExceptionError, MaskWord.IInit(specialChars: ".-", file, url, isAsync: false));
            Assert.False(File.Exists(file));
            // The result is the number of masked words. The characters passed as specialChars are
            // skipped while matching but stay in the text, so "f.u-ck" becomes "*.*-**".
            Assert.Equal(1, MaskWord.IReplaceWord("oh f.u-ck!", ref masked));
            Assert.Equal("oh *.*-**!", masked);

            // The next start downloads the service's words, and the one after it uses them.
            world.Servers.Login.Faults = new Faults();
            // There is still no local file, hence the error code, but this call stores the
            // downloaded words. The same call then finds them and returns kOK.
            Assert.Equal(MaskWord.kLocalDictError, MaskWord.IInit(specialChars: ".-", file, url, isAsync: false));
            Assert.Equal(MaskWord.kOK, MaskWord.IInit(specialChars: ".-", file, url, isAsync: false));
        }

        // If the service can't be reached, the downloaded words are still used.
        Assert.Equal(MaskWord.kExceptionError, MaskWord.IInit(specialChars: null, file, "http://127.0.0.1:1", isAsync: false));
        // The result 0 shows that "good" isn't in the general dictionary, so the match further
        // down can come only from the test's own one.
        Assert.Equal(0, MaskWord.IReplaceWord("good", ref masked));
        Assert.Equal("good", masked);

        // Programs can add dictionaries of their own.
        const int OwnDictionary = 1;
        // An id without a dictionary is an error, not a text without matches.
        Assert.Equal(MaskWord.kSelfDictIdError, MaskWord.IReplaceWord2("good", ref masked, OwnDictionary));
        // The words of the dictionary are separated by line breaks.
        MaskWord.ICreateSelfDict(OwnDictionary, "good\r\nbetter");
        Assert.Equal(1, MaskWord.IReplaceWord2("so good", ref masked, OwnDictionary));
        Assert.Equal("so ****", masked);
    });

    [Fact]
    public void HarmlessWords_AreNotMasked() => FreshClient.Run(static () =>
    {
        // Many of these words contain an offensive one, such as "Yoshitaka". "FishItUp" has it
        // across a capital letter, where a new word begins, and must stay as it is too.
        const string English = "Scunthorpe, cocktail, assess, class, snigger, Yoshitaka, Matsushita, Kushites, Dickens, therapist, analysis, peacock, grape, titbit, "
            + "Essex, shitake, who're, Bitche, passion, document, FishItUp";
        const string German = "Sporn, Ansporn, Klassenarbeit, Dickicht, Barschloch, Schlamperei, Fotzelschnitte, Drecksauto, schwanker, auslutschen, Wachsfigur, "
            + "Bastardklee, Ladenschluss, Marschlied, Kassette, Pornic, Spornrad, Fagott, Schiff, Titel";
        using var client = new ClientInRoom();
        var chat = ChatManager.GetInstance();
        var near = chat.GetBaseChatMsgFromType(ChatChannelType.Current)!;
        Headless.Until(() => chat.status == ChatClientManager.ConnectStatus.Connect && near.BShow);
        // The first two lines have to arrive unchanged. In the third, separators inside a word are
        // masked with it, so "s.h-i_t" becomes seven asterisks, and "BigPorn" loses just the part
        // after the capital letter.
        foreach (string line in new[] { English, German, "这是傻逼吗 Shit! s.h-i_t BULLSHIT, 他shit吗 motherfucker, HolyShit, BigPorn" })
            chat.SendMessage(line, type: ChatChannelType.Current);
        Headless.Until(() => Said().Length == 3);
        Assert.Equal([English, German, "这是**吗 ****! ******* ********, 他****吗 mother****er, ********, Big****"], Said());

        // Lines of other types are left out, because they would disturb the count that the test
        // waits for.
        string[] Said() => [.. chat.LinesOf(near).Where(static line => line.MsgType == ChatMsgType.NORMAL).Select(static line => line.Content)];
    });

    [Fact]
    public void RepeatedSwearing_LeadsToAChatBan() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var chat = ChatManager.GetInstance();
        Headless.Until(() => chat.status == ChatClientManager.ConnectStatus.Connect
            && chat.GetBaseChatMsgFromType(ChatChannelType.Current)!.BShow);
        chat.SendMessage("A fish.It is big", type: ChatChannelType.Current); // Harmless, although it contains "sh.It".
        for (int i = 0; i < 4; i++)
            chat.SendMessage($"{i} shit", type: ChatChannelType.Current);
        string channel = chat.GetBaseChatMsgFromType(ChatChannelType.Current)!.DisplayName;
        // Five lines were sent, but four arrive: the harmless one and three masked ones. The
        // fourth offensive line is missing, and the ban shows in both ForbidTime and IsBanText.
        Headless.Until(() => chat.ForbidTime > 0 && GuildManager.Instance.IsBanText && Said().Length == 4);
        Assert.Equal(["A fish.It is big", "0 ****", "1 ****", "2 ****"], Said());

        // Names of characters are checked as well.
        Assert.Null(client.Realm.Players.Create("eve", new Role_Base_Info { Name = "Holy S-h_it" }));
        // Here the letters are spread over two words, so the name is accepted, unlike the one
        // above with its separators inside a word.
        Assert.NotNull(client.Realm.Players.Create("eve", new Role_Base_Info { Name = "This Hit" }));

        // A null result counts as a channel without lines, so the wait above simply goes on.
        string[] Said() =>
            [.. (chat.GetChatMsg(channel) ?? []).Where(static line => line.MsgType == ChatMsgType.NORMAL).Select(static line => line.Content)];
    });
}
