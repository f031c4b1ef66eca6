/*
 * Connects the game's voice chat interface to a LocalVoiceRoom. Init sets the app and user, which
 * EnterRoom needs to check the caller's buffer and join. Room events, enter and exit notices and
 * requests of other players are queued in pendingEvents, and the game gets them when it calls
 * Poll. A set of switches decides whether the microphone runs and whether voices are heard; the
 * player's own calls and requests from others both change it through Switch.
 */
using System.Collections.Concurrent;
using System.Collections.Immutable;
using System.Text.Json;
using Engine.Audio;
using Game;

namespace Play;

/// <summary>Voice chat between all games on this machine.</summary>
/// <param name="usesMicrophone">See <see cref="PlayerVoice"/>.</param>
public sealed class LocalVoice(bool usesMicrophone = true) : IXQFContext, IXQFAudioCtrl, IXQFRoomManager
{
    const int Failed = -1;

    /// <summary>The volume that leaves a voice unchanged.</summary>
    internal const int DefaultVolume = 100;

    /// <summary>The switches that each <see cref="IXQFRoomManagement"/> changes or queries, in the order of its values.</summary>
    static readonly VoiceSwitches[] switchesOfRequests =
    [
        VoiceSwitches.Capture, VoiceSwitches.Play, VoiceSwitches.Send, VoiceSwitches.Receive, VoiceSwitches.Microphone, VoiceSwitches.Speaker,
        VoiceSwitches.Microphone, VoiceSwitches.Speaker, VoiceSwitches.Microphone | VoiceSwitches.Speaker,
    ];

    /// <summary>
    /// Filled from the room's callbacks as well as from the game's calls. Poll empties it, so
    /// handlers run on the thread that polls.
    /// </summary>
    readonly ConcurrentQueue<Action> pendingEvents = [];

    // The room's thread also reads these volumes and muted users.
    readonly ConcurrentDictionary<string, int> volumes = [];
    /// <summary>
    /// The whole set is replaced at each change, so the room's thread can read it without a lock.
    /// Reading and replacing aren't one atomic step, so changes must come from one thread at a
    /// time.
    /// </summary>
    volatile ImmutableHashSet<string> mutedUsers = [];

    LocalVoiceMessages? voiceMessages;
    string app = "";
    string user = "";
    LocalVoiceRoom? room;
    /// <summary>
    /// Has a meaning only inside a room: EnterRoom sets it anew and ExitRoom clears it.
    /// </summary>
    VoiceSwitches activeSwitches;
    bool isPaused;
    int microphoneVolume = DefaultVolume;
    int speakerVolume = DefaultVolume;

    public event Action<int, string>? OnEnterRoomCompleteEvent;
    public event Action? OnExitRoomCompleteEvent;
    public event Action<VoiceActivity, string[]>? OnEndpointsUpdateInfoEvent;
    public event Action<int, int, string>? onEventCallBack;

    /// <summary>Connections within a machine are never lost.</summary>
    event Action<int, string>? IXQFContext.OnRoomDisconnectEvent { add { } remove { } }

    /// <summary>The player's switches. A voice is only audible if all switches between the two players are on.</summary>
    [Flags]
    enum VoiceSwitches
    {
        /// <summary>
        /// The first three count up as 0, 1 and 2, so Microphone is 3 and Speaker is 4 | 8 = 12. A
        /// member inserted among them would shift the values and make the bits overlap.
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
    /// Created at first use. The check reads app and user when it is called, so the same object
    /// still works after Init with another user. Messages belong to no room, hence the null.
    /// </summary>
    LocalVoiceMessages VoiceMessages => voiceMessages ??= new LocalVoiceMessages(usesMicrophone, buffer => IsAllowed(buffer, roomID: null));

    public int Init(string sdkAppID, string openID)
    {
        // Repeating the same values keeps the current room. Other values leave it first.
        if (sdkAppID == app && openID == user)
            return 0;
        Uninit();
        (app, user) = (sdkAppID, openID);
        return 0;
    }

    public int Uninit()
    {
        ExitRoom();
        VoiceMessages.Reset();
        (app, user) = ("", "");
        return 0;
    }

    public int Poll()
    {
        VoiceMessages.Poll();
        // Takes the count first, so events that a handler adds wait for the next call. With three
        // waiting and one added meanwhile, three are raised and one stays. Otherwise, handlers
        // that keep adding events could hold up the game forever.
        for (int waiting = pendingEvents.Count; waiting > 0 && pendingEvents.TryDequeue(out var raiseEvent); waiting--)
            raiseEvent();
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
        // Opens the device only to see if that works, and closes it on return. Without use of the
        // microphone, there is nothing to refuse.
        using var microphone = usesMicrophone ? Microphone.Open() : null;
        return microphone != null || !usesMicrophone ? IXQF_RECORD_PERMISSION.IXQF_PERMISSION_GRANTED : IXQF_RECORD_PERMISSION.IXQF_PERMISSION_Denied;
    }

    /// <param name="roomType">Ignored. All voices have the same quality.</param>
    public int EnterRoom(string roomID, IXQFRoomType roomType, byte[] authBuffer)
    {
        // Checked before the current room is left, so a refused call changes nothing. The user is
        // empty until Init is called.
        if (user.Length == 0 || !IsAllowed(authBuffer, roomID))
            return Failed;
        ExitRoom();
        // Requests are queued here and OnRoomEvent queues its own work, but the room calls
        // VolumeOf directly, so that must only read state that is fit for several threads.
        var entered = new LocalVoiceRoom(roomID, user, usesMicrophone, VolumeOf, OnRoomEvent, request => pendingEvents.Enqueue(() => HandleRequest(request)));
        // The previous room is already left at this point, so after a failure the player is in no
        // room.
        if (!entered.Enter())
            return Failed;
        room = entered;
        // A player starts by listening only. The microphone stays off until the game turns it on.
        activeSwitches = VoiceSwitches.Speaker;
        // The new room doesn't know the volume yet, which may have been set before entering.
        SetMicVolume(microphoneVolume);
        pendingEvents.Enqueue(() => OnEnterRoomCompleteEvent?.Invoke(0, ""));
        return 0;
    }

    public int ExitRoom()
    {
        // Leaving without a room succeeds, but raises no event.
        if (room == null)
            return 0;
        room.Dispose();
        (room, activeSwitches) = (null, VoiceSwitches.None);
        pendingEvents.Enqueue(() => OnExitRoomCompleteEvent?.Invoke());
        return 0;
    }

    public bool IsRoomEntered() => room != null;

    public IXQFAudioCtrl GetAudioCtrl() => this;

    public IXQFRoomManager GetRoomManager() => this;

    public IXQFPTT GetPttCtrl() => VoiceMessages;

    public int EnableMic(bool enabled) => Switch(VoiceSwitches.Microphone, enabled);

    public int EnableSpeaker(bool enabled) => Switch(VoiceSwitches.Speaker, enabled);

    public bool GetMicState() => AreOn(VoiceSwitches.Microphone);

    public bool GetSpeakerState() => AreOn(VoiceSwitches.Speaker);

    public int EnableAudioCaptureDevice(bool enabled) => Switch(VoiceSwitches.Capture, enabled);

    public int EnableAudioPlayDevice(bool enabled) => Switch(VoiceSwitches.Play, enabled);

    public int EnableAudioSend(bool enabled) => Switch(VoiceSwitches.Send, enabled);

    public int EnableAudioRecv(bool enabled) => Switch(VoiceSwitches.Receive, enabled);

    public bool IsAudioCaptureDeviceEnabled() => AreOn(VoiceSwitches.Capture);

    public bool IsAudioPlayDeviceEnabled() => AreOn(VoiceSwitches.Play);

    public bool IsAudioSendEnabled() => AreOn(VoiceSwitches.Send);

    public bool IsAudioRecvEnabled() => AreOn(VoiceSwitches.Receive);

    public int SetMicVolume(int volume)
    {
        // Kept even without a room, for the next EnterRoom. The room gets a factor: 50 becomes 0.5
        // and 200 becomes 2, while negative values count as 0.
        microphoneVolume = Math.Max(0, volume);
        room?.MicrophoneVolume = microphoneVolume / (float)DefaultVolume;
        return 0;
    }

    public int GetMicVolume() => microphoneVolume;

    public int GetMicLevel() => room?.MicrophoneLevel ?? 0;

    public int SetSpeakerVolume(int volume)
    {
        // Nothing is passed to the room, because VolumeOf reads this value itself and multiplies
        // it by the user's own volume. A value of 50 with a user at 200 gives 50 * 200 / 10000 =
        // 1, an unchanged voice.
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

    public int GetSpeakerVolumeByOpenID(string openID) => volumes.GetValueOrDefault(openID, DefaultVolume);

    public int GetVolumeById(string openID) => room?.LevelOf(openID) ?? 0;

    public int EnableLoopBack(bool enabled)
    {
        room?.LoopsBack = enabled;
        return room == null ? Failed : 0;
    }

    public int AddAudioBlackList(string openID)
    {
        // A set holds a user once, so a single removal is enough after several additions.
        mutedUsers = mutedUsers.Add(openID);
        return 0;
    }

    public int RemoveAudioBlackList(string openID)
    {
        mutedUsers = mutedUsers.Remove(openID);
        return 0;
    }

    /// <summary>
    /// In the methods with a receiver, 0 only means that the request is on its way. The outcome
    /// comes later, as a Management event from Poll.
    /// </summary>
    public int EnableMic(bool enabled, string receiverID) =>
        SendRequest(IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_MIC_OP, enabled, receiverID);

    public int EnableSpeaker(bool enabled, string receiverID) =>
        SendRequest(IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_SPEAKER_OP, enabled, receiverID);

    public int EnableAudioCaptureDevice(bool enabled, string receiverID) =>
        SendRequest(IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_CAPTURE_OP, enabled, receiverID);

    public int EnableAudioPlayDevice(bool enabled, string receiverID) =>
        SendRequest(IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_PLAY_OP, enabled, receiverID);

    public int EnableAudioSend(bool enabled, string receiverID) =>
        SendRequest(IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_AUDIO_SEND_OP, enabled, receiverID);

    public int EnableAudioRecv(bool enabled, string receiverID) =>
        SendRequest(IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_AUDIO_REC_OP, enabled, receiverID);

    public int ForbidUserOperation(bool enabled, string receiverID) =>
        SendRequest(IXQFRoomManagement.IXQF_ROOM_MANAGERMENT_FOBIN_OP, enabled, receiverID);

    /// <summary>
    /// Returns whether the request could be made, not the state. The state is in OperateValue of
    /// the later event.
    /// </summary>
    public int GetMicState(string receiverID) =>
        SendRequest(IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_GET_MIC_STATE, value: false, receiverID);

    public int GetSpeakerState(string receiverID) =>
        SendRequest(IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_GET_SPEAKER_STATE, value: false, receiverID);

    bool IsAllowed(byte[] authBuffer, string? roomID) =>
        authBuffer.AsSpan().SequenceEqual(UserConfig.GetAuthBuffer(app, user, roomID, key: ""));

    /// <summary>
    /// All given switches must be on. With only Capture on, Microphone gives 1 &amp; 3 = 1, which
    /// isn't 3, so the result is false.
    /// </summary>
    bool AreOn(VoiceSwitches switches) => (activeSwitches & switches) == switches;

    int Switch(VoiceSwitches switches, bool isOn)
    {
        if (room == null)
            return Failed;
        // Other switches keep their state. Turning on Microphone next to Speaker gives 12 | 3 =
        // 15, and turning off Play then leaves 11.
        activeSwitches = isOn ? activeSwitches | switches : activeSwitches & ~switches;
        UpdateMicrophone();
        return 0;
    }

    int SetPaused(bool paused)
    {
        // Kept apart from the switches, so that resuming brings back the state that the player
        // chose.
        isPaused = paused;
        UpdateMicrophone();
        return 0;
    }

    void UpdateMicrophone() => room?.Speak(AreOn(VoiceSwitches.Microphone) && !isPaused);

    /// <returns>1 leaves the voice unchanged; 0 if it isn't audible.</returns>
    float VolumeOf(string userId) => AreOn(VoiceSwitches.Speaker) && !mutedUsers.Contains(userId)
        ? speakerVolume * GetSpeakerVolumeByOpenID(userId) / (float)(DefaultVolume * DefaultVolume) : 0;

    /// <summary>
    /// Runs in a later Poll, when the room may already be left; then only the first event is
    /// raised. The users and streams are read at that time too, so they can be newer than the
    /// activity.
    /// </summary>
    void OnRoomEvent(VoiceActivity activity, string userId) => pendingEvents.Enqueue(() =>
    {
        OnEndpointsUpdateInfoEvent?.Invoke(activity, [userId]);
        if (room == null)
            return;
        if (activity is VoiceActivity.Joined or VoiceActivity.Left)
            RaiseEvent(VoiceEventType.Users, kind: 0, new UserClass(room.Users, room.Users, ProxyUser: 0));
        else
            RaiseEvent(VoiceEventType.Streams, kind: 0, new AudioStreamNumber(room.Streams));
    });

    /// <summary>
    /// The content is only serialized if there is a subscriber, as the null check skips the
    /// arguments too.
    /// </summary>
    void RaiseEvent<T>(int type, int kind, T content) => onEventCallBack?.Invoke(type, kind, JsonSerializer.Serialize(content));

    int SendRequest(IXQFRoomManagement operation, bool value, string receiver)
    {
        var request = new RoomManagerClass
        {
            SenderID = user, ReceiverID = receiver, UUID = Guid.NewGuid().ToString("N"), OperateType = (int)operation, OperateValue = value,
        };
        // Fails without a room, or if another receiver can't be reached. A request to oneself
        // isn't sent at all.
        if (room == null || receiver != user && !room.Send(request, receiver))
            return Failed;
        // Queued rather than handled at once, so that the answer comes from Poll here as well.
        if (receiver == user)
            pendingEvents.Enqueue(() => HandleRequest(request));
        return 0;
    }

    /// <summary>Handles a request for the player's devices, or the result of the player's own request.</summary>
    void HandleRequest(RoomManagerClass request)
    {
        var operation = (IXQFRoomManagement)request.OperateType;
        // An answer keeps the sender and receiver of its request. A request that names this player
        // as receiver is therefore carried out, and any other is an answer that is only passed on
        // to the game.
        if (request.ReceiverID == user)
        {
            var switches = switchesOfRequests[request.OperateType];
            bool isBlock = operation == IXQFRoomManagement.IXQF_ROOM_MANAGERMENT_FOBIN_OP;
            // Blocking has the opposite sense: a value of true turns the switches off.
            bool isOn = isBlock ? !request.OperateValue : request.OperateValue;
            // Queries change no switch and put the state into a copy of the request. When another
            // player turns something on, the mask keeps just the speaker's part: Microphone gives
            // 3 & 12 = 0, so nothing changes. Turning off isn't limited in this way.
            if (operation is IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_GET_MIC_STATE or IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_GET_SPEAKER_STATE)
                request = request with { OperateValue = AreOn(switches) };
            else if (isOn && request.SenderID != user)
                Switch(switches & VoiceSwitches.Speaker, isOn: true); // Not the microphone: the game first asks the player.
            else
                Switch(switches, isOn);
            // Sent after the switches are handled, so that a queried state is already filled in.
            // The player's own request needs no answer, as the event below reports it.
            if (request.SenderID is { } sender && sender != user)
                room?.Send(request, sender);
        }
        RaiseEvent(VoiceEventType.Management, request.OperateType, request);
    }
}
