using System.Collections.Concurrent;
using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using System.Runtime.InteropServices;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using Engine;
using Engine.Audio;
using Game;

namespace Play;

/// <summary>
/// A voice room for all games on this machine. Each game listens on one of a few ports. Once a second, it reports to all other games
/// whether its player speaks, so lost messages don't matter. Voices have their own thread, so that slow frames don't interrupt them.
/// All messages are encrypted with the room's name, which only members know, because any program can listen on a free port.
/// </summary>
/// <remarks>All callbacks run on the thread for voices.</remarks>
/// <param name="usesMicrophone">False to send a tone instead of the player's voice.</param>
/// <param name="volumeOf">The volume of a member; 1 leaves the voice unchanged.</param>
/// <param name="report">Receives what a member has done, and their id.</param>
/// <param name="onRequest">Receives requests for the player's devices, and the results of the player's own requests.</param>
sealed class LocalVoiceRoom(
    string name, string user, bool usesMicrophone, Func<string, float> volumeOf, Action<VoiceActivity, string> report, Action<RoomManagerClass> onRequest)
    : IDisposable
{
    const int FirstPort = 47610;
    const int Ports = 24;
    const double SecondsBetweenStatus = 1;

    /// <summary>How many seconds after the latest message a member counts as having left.</summary>
    const double MemberTimeout = 5;

    /// <summary>A message kind in addition to <see cref="VoiceActivity"/>. The content is samples.</summary>
    const byte SoundMessage = 0;

    /// <summary>
    /// A message kind in addition to <see cref="VoiceActivity"/>. The content is a request for another member's devices, or its result.
    /// </summary>
    const byte ManagementMessage = 10;

    /// <summary>Each message starts with random bytes, followed by the cipher's tag.</summary>
    const int NonceSize = 12;
    const int TagSize = 16;

    const int MaxSamplesPerMessage = 800;
    const int MillisecondsBetweenSounds = 20;

    /// <summary>How many seconds after the latest sound a member counts as silent.</summary>
    const double SilenceTimeout = 0.3;

    readonly Socket socket = new(AddressFamily.InterNetwork, SocketType.Dgram, ProtocolType.Udp) { Blocking = false };
    readonly byte[] received = new byte[4096];
    readonly byte[] decrypted = new byte[4096];
    readonly byte[] key = SHA256.HashData(Encoding.UTF8.GetBytes(name));
    readonly ConcurrentDictionary<string, Member> members = [];
    readonly Member self = new(new IPEndPoint(IPAddress.Loopback, 0));
    readonly Stopwatch stopwatch = Stopwatch.StartNew();
    double lastStatus = double.NegativeInfinity;
    double lastVoice;
    PlayerVoice? voice;
    volatile bool speaks;
    volatile bool hasLeft;

    /// <summary>1 leaves the player's voice unchanged.</summary>
    public float MicrophoneVolume { get; set; } = 1;

    /// <summary>Whether players hear themselves.</summary>
    public bool LoopsBack { get; set; }

    /// <summary>The player's sound level, up to 100.</summary>
    public int MicrophoneLevel => voice?.Level ?? 0;

    /// <summary>The sound level of the loudest audible member, up to 100.</summary>
    public int SpeakerLevel => members.Keys.Where(userId => volumeOf(userId) > 0).Select(LevelOf).DefaultIfEmpty().Max();

    /// <summary>Seconds since the player joined.</summary>
    double Now => stopwatch.Elapsed.TotalSeconds;

    /// <summary>The number of members.</summary>
    public int Users => members.Count + 1;

    /// <summary>The number of members who speak.</summary>
    public int Streams => members.Values.Count(member => member.Speaks) + (voice == null ? 0 : 1);

    /// <returns>False if too many games are running.</returns>
    public bool Enter()
    {
        for (int port = FirstPort; port < FirstPort + Ports; port++)
        {
            try
            {
                socket.Bind(new IPEndPoint(IPAddress.Loopback, port));
                report(VoiceActivity.Joined, user);
                new Thread(Run) { IsBackground = true, Name = "Voices" }.Start();
                return true;
            }
            catch (SocketException)
            {
                // Another game uses the port.
            }
        }
        socket.Dispose();
        return false;
    }

    public void Speak(bool speaks) => this.speaks = speaks;

    /// <returns>A member's sound level, up to 100.</returns>
    public int LevelOf(string userId) => userId == user ? MicrophoneLevel
        : members.TryGetValue(userId, out var member) && Now - member.LevelTime < SilenceTimeout ? member.Level : 0;

    /// <returns>False if there is no such member.</returns>
    public bool Send(RoomManagerClass request, string userId)
    {
        if (!members.TryGetValue(userId, out var member))
            return false;
        Send(Write(ManagementMessage, JsonSerializer.SerializeToUtf8Bytes(request)), member.Address);
        return true;
    }

    /// <summary>The thread notifies the other games, and then ends.</summary>
    public void Dispose() => hasLeft = true;

    void Run()
    {
        try
        {
            while (!hasLeft)
                RunStep();
            SendToAll((byte)VoiceActivity.Left);
        }
        catch (Exception e)
        {
            Log.Error("Voices can't be heard any more", e);
        }
        voice?.Dispose();
        foreach (var member in members.Values.Append(self))
            member.Speaker?.Dispose();
        socket.Dispose();
    }

    void RunStep()
    {
        if (speaks != (voice != null))
            SwitchMicrophone();
        if (socket.Poll(TimeSpan.FromMilliseconds(MillisecondsBetweenSounds), SelectMode.SelectRead))
            Receive();
        if (voice != null && Now - lastVoice >= MillisecondsBetweenSounds / 1000.0)
            SendVoice(voice.Take(MicrophoneVolume));
        if (Now - lastStatus < SecondsBetweenStatus)
            return;
        SendStatus();
        foreach (var (userId, member) in members.Where(member => Now - member.Value.LastMessage > MemberTimeout))
            Remove(userId, member);
    }

    void SwitchMicrophone()
    {
        voice?.Dispose();
        voice = voice == null ? new PlayerVoice(usesMicrophone, () => Now) : null;
        report(voice == null ? VoiceActivity.Silent : VoiceActivity.Speaking, user);
        SendStatus();
    }

    void SendStatus()
    {
        lastStatus = Now;
        SendToAll((byte)(voice != null ? VoiceActivity.Speaking : VoiceActivity.Silent));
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
        catch (Exception e) when (e is SocketException or ObjectDisposedException)
        {
            // No game listens on this port, the receiver is too slow, or the player has left the room.
        }
    }

    byte[] Write(byte kind, ReadOnlySpan<byte> content)
    {
        var message = new MemoryStream();
        var writer = new BinaryWriter(message);
        writer.Write(kind);
        writer.Write(user);
        writer.Write(content);
        byte[] encrypted = new byte[NonceSize + TagSize + message.Length];
        RandomNumberGenerator.Fill(encrypted.AsSpan(0, NonceSize));
        using var cipher = new AesGcm(key, TagSize);
        cipher.Encrypt(encrypted.AsSpan(0, NonceSize), message.ToArray(), encrypted.AsSpan(NonceSize + TagSize), encrypted.AsSpan(NonceSize, TagSize));
        return encrypted;
    }

    void SendVoice(ReadOnlySpan<short> samples)
    {
        lastVoice = Now;
        if (LoopsBack)
            Play(self, samples, volume: 1);
        for (; samples.Length > 0; samples = samples[Math.Min(MaxSamplesPerMessage, samples.Length)..])
        {
            byte[] message = Write(SoundMessage, MemoryMarshal.AsBytes(samples[..Math.Min(MaxSamplesPerMessage, samples.Length)]));
            foreach (var member in members.Values)
                Send(message, member.Address);
        }
    }

    void Receive()
    {
        try
        {
            EndPoint from = new IPEndPoint(IPAddress.Loopback, 0);
            int length = socket.ReceiveFrom(received, ref from) - NonceSize - TagSize;
            using var cipher = new AesGcm(key, TagSize);
            cipher.Decrypt(
                received.AsSpan(0, NonceSize), received.AsSpan(NonceSize + TagSize, length), received.AsSpan(NonceSize, TagSize), decrypted.AsSpan(0, length));
            var reader = new BinaryReader(new MemoryStream(decrypted, 0, length));
            byte kind = reader.ReadByte();
            if (reader.ReadString() is { Length: > 0 } userId && userId != user)
                HandleMessage(kind, userId, from, decrypted.AsSpan((int)reader.BaseStream.Position, length - (int)reader.BaseStream.Position));
        }
        catch (Exception e) when (e is SocketException or IOException or FormatException or ArgumentException or JsonException
            or CryptographicException)
        {
            // The message is for another room, or from another program.
        }
    }

    void HandleMessage(byte kind, string userId, EndPoint from, ReadOnlySpan<byte> content)
    {
        // Only one player per port, and only from the games' ports. Otherwise, a program could add hundreds of members and crash the game.
        if (from is not IPEndPoint { Port: >= FirstPort and < FirstPort + Ports }
            || members.Any(other => other.Key != userId && from.Equals(other.Value.Address)))
            return;
        bool isKnown = members.TryGetValue(userId, out var member);
        if (kind == (byte)VoiceActivity.Left)
        {
            if (isKnown && from.Equals(member!.Address)) // They may have rejoined on another port.
                Remove(userId, member);
            return;
        }
        if (!isKnown)
        {
            members[userId] = member = new Member(from);
            report(VoiceActivity.Joined, userId);
            SendStatus();
        }
        (member!.Address, member.LastMessage) = (from, Now);
        if (kind == SoundMessage)
            Play(member, MemoryMarshal.Cast<byte, short>(content), volumeOf(userId));
        else if (kind == ManagementMessage)
            HandleRequest(userId, JsonSerializer.Deserialize<RoomManagerClass>(content));
        else if (member.Speaks != (kind == (byte)VoiceActivity.Speaking))
        {
            member.Speaks = !member.Speaks;
            report(member.Speaks ? VoiceActivity.Speaking : VoiceActivity.Silent, userId);
        }
    }

    /// <summary>Ignores requests in the name of others.</summary>
    void HandleRequest(string userId, RoomManagerClass? request)
    {
        if (request != null && Enum.IsDefined((IXQFRoomManagement)request.OperateType)
            && ((request.SenderID, request.ReceiverID) == (userId, user) || (request.SenderID, request.ReceiverID) == (user, userId)))
            onRequest(request);
    }

    void Play(Member member, ReadOnlySpan<short> samples, float volume)
    {
        (member.Level, member.LevelTime) = (PlayerVoice.LevelOf(samples), Now);
        if (volume == 0)
            return;
        if (!member.IsOpened)
            (member.IsOpened, member.Speaker) = (true, Loudspeaker.Open());
        member.Speaker?.Play(samples, volume);
    }

    void Remove(string userId, Member member)
    {
        members.Remove(userId, out _);
        member.Speaker?.Dispose();
        report(VoiceActivity.Left, userId);
    }

    sealed class Member(EndPoint address)
    {
        public EndPoint Address { get; set; } = address;

        /// <summary>When the latest message arrived.</summary>
        public double LastMessage { get; set; }

        public bool Speaks { get; set; }

        /// <summary>The latest sound level, up to 100.</summary>
        public int Level { get; set; }

        /// <summary>When <see cref="Level"/> was measured.</summary>
        public double LevelTime { get; set; } = double.NegativeInfinity;

        public bool IsOpened { get; set; }

        /// <summary>Null on a machine without sound.</summary>
        public Loudspeaker? Speaker { get; set; }
    }
}
