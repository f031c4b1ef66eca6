using System.Net;
using System.Net.Sockets;
using System.Runtime.InteropServices;
using Engine;
using Engine.Audio;

namespace Game;

/// <summary>
/// A room in which all games of this machine hear each other live. Each of them listens on one of a few ports, and tells the others
/// again and again that it is there and whether its player speaks: what is lost on the way comes with the next time.
/// </summary>
sealed class LocalVoiceRoom : IDisposable
{
    const int FirstPort = 47610;
    const int Ports = 24;
    const double SecondsBetweenGreetings = 1;

    /// <summary>Who says nothing for so many seconds isn't there any more.</summary>
    const double Patience = 5;

    /// <summary>Beside <see cref="VoiceNews"/>: samples follow.</summary>
    const byte Sound = 0;

    const int SamplesAtOnce = 800;

    readonly string name;
    readonly string user;
    readonly Action<VoiceNews, string> tell;
    readonly Socket socket = new(AddressFamily.InterNetwork, SocketType.Dgram, ProtocolType.Udp) { Blocking = false };
    readonly byte[] received = new byte[4096];
    readonly Dictionary<string, Member> members = [];
    readonly HashSet<string> unheard;
    double greeted = double.NegativeInfinity;
    double spoken;
    bool speaks;
    Microphone? microphone;

    /// <param name="unheard">Whom the player doesn't want to hear.</param>
    LocalVoiceRoom(string name, string user, HashSet<string> unheard, Action<VoiceNews, string> tell) =>
        (this.name, this.user, this.unheard, this.tell) = (name, user, unheard, tell);

    /// <summary>1: as loud as it is.</summary>
    public float MicrophoneVolume { get; set; } = 1;

    /// <inheritdoc cref="MicrophoneVolume"/>
    public float SpeakerVolume { get; set; } = 1;

    public bool IsSpeakerOn { get; set; } = true;

    /// <summary>How loud the player was last, of 100.</summary>
    public int MicrophoneLevel { get; private set; }

    /// <summary>How loud somebody else was last, of 100.</summary>
    public int SpeakerLevel { get; private set; }

    /// <returns>None when too many games run already.</returns>
    public static LocalVoiceRoom? Enter(string name, string user, HashSet<string> unheard, Action<VoiceNews, string> tell)
    {
        var room = new LocalVoiceRoom(name, user, unheard, tell);
        for (int port = FirstPort; port < FirstPort + Ports; port++)
        {
            try
            {
                room.socket.Bind(new IPEndPoint(IPAddress.Loopback, port));
                tell(VoiceNews.Came, user);
                return room;
            }
            catch (SocketException)
            {
                // Another game has it.
            }
        }
        room.socket.Dispose();
        return null;
    }

    /// <param name="hears">False: a tone takes the place of the microphone.</param>
    public void Speak(bool speaks, bool hears)
    {
        microphone?.Dispose();
        microphone = speaks && hears ? Microphone.Open() : null;
        (this.speaks, spoken, MicrophoneLevel) = (speaks, Clock.RealTime, 0);
        Greet();
    }

    /// <summary>Each frame.</summary>
    public void Poll()
    {
        while (socket.Available > 0)
            Receive();
        if (speaks)
            SendVoice();
        if (Clock.RealTime - greeted < SecondsBetweenGreetings)
            return;
        Greet();
        foreach (var (gone, member) in members.Where(member => Clock.RealTime - member.Value.Heard > Patience).ToArray())
            Remove(gone, member);
    }

    public void Dispose()
    {
        SendToAll((byte)VoiceNews.Went);
        microphone?.Dispose();
        foreach (var member in members.Values)
            member.Speaker?.Dispose();
        socket.Dispose();
    }

    static int LevelOf(ReadOnlySpan<short> samples)
    {
        int loudest = 0;
        foreach (short sample in samples)
            loudest = Math.Max(loudest, Math.Abs((int)sample));
        return loudest * 100 / (short.MaxValue + 1);
    }

    void Greet()
    {
        greeted = Clock.RealTime;
        SendToAll((byte)(speaks ? VoiceNews.Speaks : VoiceNews.IsSilent));
    }

    void SendToAll(byte kind)
    {
        byte[] message = Write(kind, []);
        for (int port = FirstPort; port < FirstPort + Ports; port++)
            Send(message, new IPEndPoint(IPAddress.Loopback, port));
    }

    void Send(byte[] message, EndPoint to)
    {
        try
        {
            socket.SendTo(message, to);
        }
        catch (SocketException)
        {
            // Nobody listens there, or he is too slow.
        }
    }

    byte[] Write(byte kind, ReadOnlySpan<short> samples)
    {
        var message = new MemoryStream();
        var writer = new BinaryWriter(message);
        writer.Write(kind);
        writer.Write(name);
        writer.Write(user);
        writer.Write(MemoryMarshal.AsBytes(samples));
        return message.ToArray();
    }

    void SendVoice()
    {
        // A tone is made as time passes.
        short[] samples = microphone?.Take() ?? LocalVoice.Tone(Clock.RealTime - spoken);
        spoken = Clock.RealTime;
        if (samples.Length == 0)
            return;
        for (int place = 0; place < samples.Length; place++)
            samples[place] = (short)Math.Clamp(samples[place] * MicrophoneVolume, short.MinValue, short.MaxValue);
        MicrophoneLevel = LevelOf(samples);
        for (int start = 0; start < samples.Length; start += SamplesAtOnce)
        {
            byte[] message = Write(Sound, samples.AsSpan(start, Math.Min(SamplesAtOnce, samples.Length - start)));
            foreach (var member in members.Values)
                Send(message, member.Address);
        }
    }

    void Receive()
    {
        try
        {
            EndPoint from = new IPEndPoint(IPAddress.Loopback, 0);
            int length = socket.ReceiveFrom(received, ref from);
            var reader = new BinaryReader(new MemoryStream(received, 0, length));
            byte kind = reader.ReadByte();
            if (reader.ReadString() == name && reader.ReadString() is { Length: > 0 } who && who != user)
                Take(kind, who, from, received.AsSpan((int)reader.BaseStream.Position, length - (int)reader.BaseStream.Position));
        }
        catch (Exception e) when (e is SocketException or IOException or FormatException or ArgumentException)
        {
            // Any program could write there.
        }
    }

    void Take(byte kind, string who, EndPoint from, ReadOnlySpan<byte> sound)
    {
        bool isKnown = members.TryGetValue(who, out var member);
        if (kind == (byte)VoiceNews.Went)
        {
            if (isKnown)
                Remove(who, member!);
            return;
        }
        if (!isKnown)
        {
            members[who] = member = new Member(from);
            tell(VoiceNews.Came, who);
            Greet();
        }
        (member!.Address, member.Heard) = (from, Clock.RealTime);
        if (kind == Sound)
        {
            if (IsSpeakerOn && !unheard.Contains(who))
                Play(member, MemoryMarshal.Cast<byte, short>(sound));
            return;
        }
        bool speaks = kind == (byte)VoiceNews.Speaks && !unheard.Contains(who);
        if (speaks != member.Speaks)
            tell(speaks ? VoiceNews.Speaks : VoiceNews.IsSilent, who);
        member.Speaks = speaks;
    }

    void Play(Member member, ReadOnlySpan<short> samples)
    {
        SpeakerLevel = LevelOf(samples);
        if (!member.IsOpened)
            (member.IsOpened, member.Speaker) = (true, Loudspeaker.Open());
        member.Speaker?.Play(samples, SpeakerVolume);
    }

    void Remove(string who, Member member)
    {
        members.Remove(who);
        member.Speaker?.Dispose();
        tell(VoiceNews.Went, who);
    }

    sealed class Member(EndPoint address)
    {
        public EndPoint Address { get; set; } = address;

        /// <summary>When something came from him last.</summary>
        public double Heard { get; set; }

        public bool Speaks { get; set; }

        public bool IsOpened { get; set; }

        /// <summary>None on a machine without sound.</summary>
        public Loudspeaker? Speaker { get; set; }
    }
}
