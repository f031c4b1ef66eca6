/*
 * Implements the voice service without a server: LocalVoiceRoom connects the games on the machine,
 * and LocalVoiceMessages handles recordings. After Init, EnterRoom checks the token and creates a
 * room, which calls back into VolumeOf, Hear and Manage. Whatever the game must learn is queued in
 * reports and raised by Poll, so handlers run on the polling thread and never inside the call that
 * caused them. Switches are bits in one field, and each change to them passes through Open, which
 * tells the room whether to send the microphone. Requests to other members travel through the room
 * as RoomManagerClass and come back with the outcome.
 */
using System.Collections.Concurrent;
using System.Collections.Immutable;
using System.Text.Json;
using Engine.Audio;

namespace Game;

/// <summary>Voice chat between all games on this machine.</summary>
/// <param name="hears">See <see cref="PlayerVoice"/>.</param>
[NotReplaceable]
public sealed class LocalVoice(bool hears = true) : IXQFContext, IXQFAudioCtrl, IXQFRoomManager
{
    const int Failed = -1;

    /// <summary>The volume that leaves a voice unchanged.</summary>
    internal const int Natural = 100;

    /// <summary>The switches that each <see cref="IXQFRoomManagement"/> is about.</summary>
    static readonly VoiceWays[] managed =
    [
        VoiceWays.Capture, VoiceWays.Play, VoiceWays.Send, VoiceWays.Receive, VoiceWays.Microphone, VoiceWays.Speaker,
        VoiceWays.Microphone, VoiceWays.Speaker, VoiceWays.Microphone | VoiceWays.Speaker,
    ];

    /// <summary>
    /// Concurrent because the room's callbacks add to it while Poll empties it.
    /// </summary>
    readonly ConcurrentQueue<Action> reports = [];

    // These are also read on the room's thread.
    readonly ConcurrentDictionary<string, int> volumes = [];
    /// <summary>
    /// Changes replace the whole set, so the room's thread sees either the old or the new one,
    /// never a half-made change.
    /// </summary>
    volatile ImmutableHashSet<string> unheard = [];

    LocalVoiceMessages? messages;
    string app = "";
    string user = "";
    LocalVoiceRoom? room;
    /// <summary>
    /// The switches that are on now. None outside a room.
    /// </summary>
    VoiceWays open;
    /// <summary>
    /// Kept apart from the switches, so Resume brings the microphone back only if it was on before.
    /// </summary>
    bool isPaused;
    int microphoneVolume = Natural;
    int speakerVolume = Natural;

    public event Action<int, string>? OnEnterRoomCompleteEvent;
    public event Action? OnExitRoomCompleteEvent;
    public event Action<VoiceNews, string[]>? OnEndpointsUpdateInfoEvent;
    public event Action<int, int, string>? onEventCallBack;

    /// <summary>Connections within a machine are never lost.</summary>
    event Action<int, string>? IXQFContext.OnRoomDisconnectEvent { add { } remove { } }

    /// <summary>The switches that a voice passes from one player to another.</summary>
    [Flags]
    enum VoiceWays
    {
        /// <summary>
        /// The values are bits: 0, 1 and 2 by counting, then 3, 4, 8 and 12. A new switch needs its
        /// own unused power of two.
        /// </summary>
        None,
        Capture,
        Send,
        Microphone = Capture | Send,
        Play = 4,
        Receive = 8,
        Speaker = Play | Receive,
    }

    /// <summary>
    /// Created on first use, which can be the first Poll. The token is checked when the callback
    /// runs, so it is compared with the user logged in at that moment.
    /// </summary>
    LocalVoiceMessages Messages => messages ??= new LocalVoiceMessages(hears, buffer => IsAllowed(buffer, null));

    public int Init(string sdkAppID, string openID)
    {
        // Repeating the same login changes nothing and keeps the player in the room.
        if (sdkAppID == app && openID == user)
            return 0;
        // Must come before the assignment, as it clears both fields.
        Uninit();
        (app, user) = (sdkAppID, openID);
        return 0;
    }

    public int Uninit()
    {
        ExitRoom();
        Messages.Forget();
        (app, user) = ("", "");
        return 0;
    }

    public int Poll()
    {
        Messages.Poll();
        // Runs only the reports that were waiting at the start. If three wait and a handler queues
        // a fourth, that one is raised by the next Poll, so handlers can't prolong a frame
        // endlessly.
        for (int waiting = reports.Count; waiting > 0 && reports.TryDequeue(out var report); waiting--)
            report();
        return 0;
    }

    /// <summary>Only stops the microphone. With two games on a machine, the player looks at one of them and can still hear both.</summary>
    public int Pause() => SetPaused(true);

    public int Resume() => SetPaused(false);

    // Regions and separate logs aren't needed on a single machine.

    public void SetRegion(string region) { }

    public int SetLogPath(string folder) => 0;

    public void SetAppVersion(string version) { }

    public IXQF_RECORD_PERMISSION CheckMicPermission()
    {
        // Opens the microphone just to see whether that works; it is closed again on return. A
        // game that doesn't hear skips the test and reports the permission as granted.
        using var tried = hears ? Microphone.Open() : null;
        return tried != null || !hears ? IXQF_RECORD_PERMISSION.IXQF_PERMISSION_GRANTED : IXQF_RECORD_PERMISSION.IXQF_PERMISSION_Denied;
    }

    /// <param name="roomType">Ignored. All voices have the same quality.</param>
    public int EnterRoom(string roomID, IXQFRoomType roomType, byte[] authBuffer)
    {
        // Checked before leaving, so a refused token leaves the player in the current room.
        if (user.Length == 0 || !IsAllowed(authBuffer, roomID))
            return Failed;
        // Queues the exit report before the new room can report anything. Otherwise, handlers that
        // clear their member list on exit would also drop the new room's members.
        ExitRoom();
        var entered = new LocalVoiceRoom(roomID, user, hears, VolumeOf, Hear, wish => reports.Enqueue(() => Manage(wish)));
        if (!entered.Enter())
            return Failed;
        room = entered;
        // Players enter with the speaker on and the microphone off.
        open = VoiceWays.Speaker;
        // The volume outlives rooms, so it is handed to the new one. This needs the room field to
        // be set already.
        SetMicVolume(microphoneVolume);
        // Queued, so the caller has the result and can store the room's id before the event is
        // raised.
        reports.Enqueue(() => OnEnterRoomCompleteEvent?.Invoke(0, ""));
        return 0;
    }

    public int ExitRoom()
    {
        // Leaving twice succeeds without a second event, which lets Uninit and EnterRoom call this
        // unconditionally.
        if (room == null)
            return 0;
        room.Dispose();
        (room, open) = (null, VoiceWays.None);
        reports.Enqueue(() => OnExitRoomCompleteEvent?.Invoke());
        return 0;
    }

    public bool IsRoomEntered() => room != null;

    public IXQFAudioCtrl GetAudioCtrl() => this;

    public IXQFRoomManager GetRoomManager() => this;

    public IXQFPTT GetPttCtrl() => Messages;

    public int EnableMic(bool enabled) => Open(VoiceWays.Microphone, enabled);

    public int EnableSpeaker(bool enabled) => Open(VoiceWays.Speaker, enabled);

    public bool GetMicState() => IsOpen(VoiceWays.Microphone);

    public bool GetSpeakerState() => IsOpen(VoiceWays.Speaker);

    public int EnableAudioCaptureDevice(bool enabled) => Open(VoiceWays.Capture, enabled);

    public int EnableAudioPlayDevice(bool enabled) => Open(VoiceWays.Play, enabled);

    public int EnableAudioSend(bool enabled) => Open(VoiceWays.Send, enabled);

    public int EnableAudioRecv(bool enabled) => Open(VoiceWays.Receive, enabled);

    public bool IsAudioCaptureDeviceEnabled() => IsOpen(VoiceWays.Capture);

    public bool IsAudioPlayDeviceEnabled() => IsOpen(VoiceWays.Play);

    public bool IsAudioSendEnabled() => IsOpen(VoiceWays.Send);

    public bool IsAudioRecvEnabled() => IsOpen(VoiceWays.Receive);

    public int SetMicVolume(int volume)
    {
        microphoneVolume = Math.Max(0, volume);
        // The room takes a factor: 150 becomes 1.5.
        room?.MicrophoneVolume = microphoneVolume / (float)Natural;
        return 0;
    }

    public int GetMicVolume() => microphoneVolume;

    /// <summary>
    /// Outside a room, this and the other sound levels are 0.
    /// </summary>
    public int GetMicLevel() => room?.MicrophoneLevel ?? 0;

    public int SetSpeakerVolume(int volume)
    {
        // Nothing is sent to the room, since it gets the volume from VolumeOf. That multiplies
        // both percentages: a speaker volume of 200 and a member's volume of 50 give 200 * 50 /
        // 10000 = 1, an unchanged voice.
        speakerVolume = Math.Max(0, volume);
        return 0;
    }

    public int GetSpeakerVolume() => speakerVolume;

    public int GetSpeakerLevel() => room?.SpeakerLevel ?? 0;

    public int SetSpeakerVolumeByOpenID(string openID, int volume)
    {
        volumes[openID] = Math.Max(0, volume);
        return 0;
    }

    public int GetSpeakerVolumeByOpenID(string openID) => volumes.GetValueOrDefault(openID, Natural);

    public int GetVolumeById(string openID) => room?.LevelOf(openID) ?? 0;

    public int EnableLoopBack(bool enabled)
    {
        // The setting lives in the room, so it isn't carried over to the next one.
        room?.LoopsBack = enabled;
        return room == null ? Failed : 0;
    }

    public int AddAudioBlackList(string openID)
    {
        unheard = unheard.Add(openID);
        return 0;
    }

    public int RemoveAudioBlackList(string openID)
    {
        unheard = unheard.Remove(openID);
        return 0;
    }

    public int EnableMic(bool enabled, string receiverID) =>
        Ask(IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_MIC_OP, enabled, receiverID);

    public int EnableSpeaker(bool enabled, string receiverID) =>
        Ask(IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_SPEAKER_OP, enabled, receiverID);

    public int EnableAudioCaptureDevice(bool enabled, string receiverID) =>
        Ask(IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_CAPTURE_OP, enabled, receiverID);

    public int EnableAudioPlayDevice(bool enabled, string receiverID) =>
        Ask(IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_PLAY_OP, enabled, receiverID);

    public int EnableAudioSend(bool enabled, string receiverID) =>
        Ask(IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_AUDIO_SEND_OP, enabled, receiverID);

    public int EnableAudioRecv(bool enabled, string receiverID) =>
        Ask(IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_AUDIO_REC_OP, enabled, receiverID);

    public int ForbidUserOperation(bool enabled, string receiverID) =>
        Ask(IXQFRoomManagement.IXQF_ROOM_MANAGERMENT_FOBIN_OP, enabled, receiverID);

    /// <summary>
    /// The return value only tells whether the question was sent. The state itself arrives later in
    /// OperateValue of a management event.
    /// </summary>
    public int GetMicState(string receiverID) =>
        Ask(IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_GET_MIC_STATE, false, receiverID);

    public int GetSpeakerState(string receiverID) =>
        Ask(IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_GET_SPEAKER_STATE, false, receiverID);

    /// <summary>
    /// Builds the expected token from the current login and compares the bytes, so a token for
    /// another user or room doesn't match. The room is null for voice messages.
    /// </summary>
    bool IsAllowed(byte[] authBuffer, string? roomID) =>
        authBuffer.AsSpan().SequenceEqual(UserConfig.GetAuthBuffer(app, user, roomID, UserConfig.AUTHKEY));

    /// <summary>
    /// All the given bits must be on. With only Capture on, Microphone is closed: 1 &amp; 3 is 1,
    /// not 3.
    /// </summary>
    bool IsOpen(VoiceWays ways) => (open & ways) == ways;

    int Open(VoiceWays ways, bool isOpen)
    {
        if (room == null)
            return Failed;
        // Leaves the other switches alone: closing Capture while all are on turns 15 into 14.
        open = isOpen ? open | ways : open & ~ways;
        Speak();
        return 0;
    }

    int SetPaused(bool paused)
    {
        isPaused = paused;
        Speak();
        return 0;
    }

    /// <summary>
    /// The microphone is sent only if Capture and Send are both on and the game isn't paused.
    /// </summary>
    void Speak() => room?.Speak(IsOpen(VoiceWays.Microphone) && !isPaused);

    /// <returns>1 leaves the voice unchanged; 0 if it isn't audible.</returns>
    float VolumeOf(string who) => IsOpen(VoiceWays.Speaker) && !unheard.Contains(who)
        ? speakerVolume * GetSpeakerVolumeByOpenID(who) / (float)(Natural * Natural) : 0;

    void Hear(VoiceNews news, string who) => reports.Enqueue(() =>
    {
        OnEndpointsUpdateInfoEvent?.Invoke(news, [who]);
        // The player may have left between the news and this Poll. The counts below are read now,
        // so they can be newer than the news.
        if (room == null)
            return;
        if (news is VoiceNews.Came or VoiceNews.Went)
            Tell(VoiceRoomNews.Users, 0, new UserClass(room.Users, room.Users, 0));
        else
            Tell(VoiceRoomNews.Streams, 0, new AudioStreamNumber(room.Streams));
    });

    /// <summary>
    /// The news is only serialized if someone listens.
    /// </summary>
    void Tell<T>(int type, int kind, T news) => onEventCallBack?.Invoke(type, kind, JsonSerializer.Serialize(news));

    int Ask(IXQFRoomManagement what, bool value, string receiver)
    {
        var wish = new RoomManagerClass
        {
            SenderID = user, ReceiverID = receiver, UUID = Guid.NewGuid().ToString("N"), OperateType = (int)what, OperateValue = value,
        };
        // The player's own id needs no sending, but still needs a room. Success means that the
        // request is on its way, not that it was carried out.
        if (room == null || receiver != user && !room.Send(wish, receiver))
            return Failed;
        // Queued like a request from another member, so the result also comes after this call has
        // returned.
        if (receiver == user)
            reports.Enqueue(() => Manage(wish));
        return 0;
    }

    /// <summary>Handles a request for the player's devices, or the result of the player's own request.</summary>
    void Manage(RoomManagerClass wish)
    {
        var what = (IXQFRoomManagement)wish.OperateType;
        // Only the receiver acts and replies. When the reply reaches the sender, this block is
        // skipped, so it isn't answered again.
        if (wish.ReceiverID == user)
        {
            var ways = managed[wish.OperateType];
            // Forbidding has the opposite sense: true closes the switches and false opens them.
            bool isOpen = wish.OperateValue != (what == IXQFRoomManagement.IXQF_ROOM_MANAGERMENT_FOBIN_OP);
            // A question changes no switch; its answer replaces the value. When another member
            // turns things on, the mask keeps only speaker bits: lifting a ban opens 15 & 12 = 12,
            // and a microphone request opens 3 & 12 = 0, nothing. Turning off works for all
            // switches.
            if (what is IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_GET_MIC_STATE or IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_GET_SPEAKER_STATE)
                wish = wish with { OperateValue = IsOpen(ways) };
            else if (isOpen && wish.SenderID != user)
                Open(ways & VoiceWays.Speaker, true); // Others can't turn on the player's microphone. The game asks the player.
            else
                Open(ways, isOpen);
            if (wish.SenderID is { } sender && sender != user)
                room?.Send(wish, sender);
        }
        // Raised for the receiver and, once the reply arrives, for the sender.
        Tell(VoiceRoomNews.Management, wish.OperateType, wish);
    }
}
