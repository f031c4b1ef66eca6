/*
 * Covers the text, date, encryption and byte helpers of the client, mainly at their edges: empty,
 * malformed and oversized input, time zones and duplicate keys. Date tests replace the static
 * Clock.Source and put the system clock back afterwards, because later tests read the same clock.
 */
using System.Text;
using Engine;
using Engine.Graphics;

namespace Game.Tests;

public sealed class UtilFuncTests
{
    static readonly byte[] key = Encoding.ASCII.GetBytes("sesamekk");

    /// <summary>
    /// Lengths show padding to blocks of 8 bytes followed by Base64. Seven bytes fill one block and
    /// give 12 characters; eight need a second block and give 24. The last text has 26 bytes in
    /// UTF-8, which become 32 and then 44 characters.
    /// </summary>
    [Theory]
    [InlineData("1234567", 12), InlineData("12345678", 24), InlineData("ภาษาไทย 😀", 44)]
    public void EncryptedText_IsDecrypted(string text, int length)
    {
        string enciphered = Crypt.Encrypt(text, key);
        Assert.Equal(length, enciphered.Length);
        Assert.Equal(text, Crypt.Decrypt(enciphered, key));
    }

    [Fact]
    public void InvalidEncryptedText_IsRejected()
    {
        Assert.Equal("", Crypt.Encrypt(null, key));
        Assert.Null(Crypt.DecryptToStream("", key));
        Assert.Throws<FormatException>(() => Crypt.Decrypt("no Base64!", key));
        Assert.ThrowsAny<Exception>(() => Crypt.Decrypt(Crypt.Encrypt("text", key), Encoding.ASCII.GetBytes("otherkey")));
    }

    [Fact]
    public void TextInABuffer_EndsAtTheFirstZero()
    {
        Assert.Equal("no Base64!", Crypt.Base64Decode("no Base64!")); // Other texts stay unchanged.
        Assert.Equal("ab", Crypt.Base64Decode(Convert.ToBase64String("ab\0cd"u8)));
        Assert.Equal("", Crypt.GetUtf8StringFromByteBuffer([65], fromIndex: 1, count: 1, bufferSize: 1));
        // The buffer size wins over the count: from index 2, only one byte lies below the limit of
        // 3, so "D" is left out. Above, the start equals the size and nothing remains.
        Assert.Equal("C", Crypt.GetUtf8StringFromByteBuffer("ABCD"u8.ToArray(), fromIndex: 2, count: 9, bufferSize: 3));
    }

    // 24:00 means 23:59:59, and the seconds in the text are ignored.
    [Theory]
    [InlineData(0, "1970/1/1/0/0", 0)]
    [InlineData(8, "1970/1/1/8/0", 0)]
    [InlineData(-5, "2024/5/1/24/0/99", 1714521600 + 86399 + 5 * 3600)]
    public void DateText_IsReadAsLocalTime(int zone, string text, int seconds) => InTimeZone(zone, () =>
        Assert.Equal(seconds, UtilFunc.ParseTimeSpane(text)));

    [Theory]
    [InlineData(0), InlineData(8), InlineData(-5)]
    public void TimeOfDay_BelongsToTheLocalDay(int zone) => InTimeZone(zone, () =>
    {
        // 20:00 UTC is tomorrow in the east.
        var today = new DateTime(2026, 5, 1, 20, 0, 0).AddHours(zone).Date;
        // Noon in the zone, expressed in UTC. For zone 8 the local time is 04:00 on 2 May, so the
        // result is 04:00 UTC on that day; for zone -5 it is 17:00 UTC on 1 May.
        int expected = (int)(today.AddHours(12 - zone) - DateTime.UnixEpoch).TotalSeconds;
        Assert.Equal(expected, UtilFunc.GetTodayTimeStepment("0/0/0/12/0"));
    });

    [Fact]
    public void InvalidDate_IsRejected()
    {
        Assert.ThrowsAny<Exception>(() => UtilFunc.ParseTimeSpane("2024/13/1/0/0"));
        // Hour 24 is accepted with minute 0, as in the test above, but not with minute 30.
        Assert.ThrowsAny<Exception>(() => UtilFunc.ParseTimeSpane("2024/5/1/24/30"));
        Assert.ThrowsAny<Exception>(() => UtilFunc.ParseTimeSpane("2024/5/1"));
    }

    [Fact]
    public void ServerTime_ContinuesAfterTheLastUpdate()
    {
        var time = new ChangedClock();
        Clock.Source = time;
        UtilFunc.SetServerNow(1000);
        time.Passed += 5;
        time.Shown += TimeSpan.FromHours(1);
        // The displayed time jumps by an hour while 5 seconds pass. The result is 1000 + 5, so
        // server time follows the elapsed seconds and not the displayed time.
        Assert.Equal(1005, UtilFunc.ServerNow());
        Clock.Source = new SystemTime();
        // Server time is static, too. It is set from the client's time only after the system clock
        // is back, or it would keep the test's date.
        UtilFunc.SetServerNow(UtilFunc.ClientNow());
    }

    [Fact]
    public void LongLoad_WaitsForAFrameRegularly() => FreshClient.Run(static () =>
    {
        Headless.Start();
        bool After(double seconds)
        {
            for (double passed = 0; passed < seconds; passed += 0.1)
                Headless.Frame(0.1);
            // Read once per call, at roughly 0.1, 29.1, 30.3 and 30.4 seconds. Only the third
            // reading lies past the 30 seconds, and the fourth already belongs to the next wait.
            return UtilFunc.CanBYieldReturnNull;
        }
        // It waits once every 30 seconds.
        Assert.Equal([false, false, true, false], new[] { After(0.1), After(29), After(1.2), After(0.1) });
    });

    [Fact]
    public void TextsWithColorsAndNumbers_AreConverted()
    {
        // Channels are cut off, not rounded: 0.5 * 255 = 127.5 becomes 7F, and 0.05 * 255 = 12.75
        // becomes 0C with a leading zero.
        Assert.Equal("[color=#FF7F00]Hi[/color]", UtilFunc.AddStringColor("Hi", new Color(1, 0.5f, 0)));
        Assert.Equal("[color=#0C0000][/color]", UtilFunc.AddStringColor("", new Color(0.05f, 0, 0)));
        Assert.Equal(new Color(1, 128 / 255f, 0, 1), UtilFunc.String2Color("255,128,0,255"));
        // Whole numbers become integers, even with spaces around them; "1.5" stays text.
        Assert.Equal([12, "abc", 7, "1.5"], UtilFunc.HandleObjectArray(["12", "abc", " 7 ", "1.5"]));
        Assert.Equal([2024, 5, 1], "2024/5/1".ToInts('/'));
        Assert.Empty("".ToInts('/'));
        Assert.Throws<FormatException>(() => "1//2".ToInts('/'));
        // Quotes and the last semicolon are ignored, and a repeated key keeps its later value,
        // here 5 for key 1. A key without a value is an error.
        Assert.Equal(new Dictionary<int, int> { [1] = 5, [3] = 4 }, "\"1,2;3,4;1,5;\"".LuaString2Dic());
        Assert.Throws<FormatException>(() => "1,2;3".LuaString2Dic());
        Assert.Equal("1 2 3 ", new[] { 1, 2, 3 }.ToString1());
        Assert.Equal(2, UtilFunc.GetStringLength("😀"));
        Assert.Equal(Tovrin.Com_Actions.Invalid, EnumExtension.Com_Actions[0]);
    }

    [Fact]
    public void ByteOrderMarksAndComments_AreRemoved()
    {
        // The array keeps its length: the remaining bytes move to the front and zeros fill the
        // end. Three bytes of mark, or of comment with its line break, therefore leave three
        // zeros.
        Assert.Equal("AB\0\0\0"u8.ToArray(), GString.RemoveBOM([0xEF, 0xBB, 0xBF, 65, 66]));
        Assert.Equal("ABCD"u8.ToArray(), GString.RemoveBOM("ABCD"u8.ToArray()));
        Assert.Equal("ab\0\0\0"u8.ToArray(), GString.Skipcomment("#x\nab"u8.ToArray()));
        Assert.Equal("A", GString.GetUTF8String([0xEF, 0xBB, 0xBF, 65]));
    }

    static void InTimeZone(int zone, Action test)
    {
        Clock.Source = new ManualTime(new DateTime(2026, 5, 1, 20, 0, 0, DateTimeKind.Utc),
            TimeZoneInfo.CreateCustomTimeZone("test", TimeSpan.FromHours(zone), null, null));
        try
        {
            test();
        }
        finally
        {
            Clock.Source = new SystemTime();
        }
    }

    /// <summary>A system clock that is changed while the program runs.</summary>
    sealed class ChangedClock : TimeSource
    {
        public double Passed;
        public DateTime Shown = new(2026, 5, 1, 12, 0, 0, DateTimeKind.Utc);

        public override double Seconds => Passed;

        public override DateTime UtcNow => Shown;

        /// <summary>
        /// Waiting advances only the elapsed seconds; the displayed time changes separately.
        /// </summary>
        public override void Wait(double seconds) => Passed += seconds;
    }
}
