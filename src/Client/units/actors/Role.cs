/*
 * Applies what the server reports about a unit to its Data, Skin and animation state. Property
 * changes arrive through the Update methods and OnNetRotationChange, which read the new value from
 * Data.Prop and not from the event. Animations from messages and position syncs go into
 * AnimationStateQueue, and State.OnStateEmpty then makes the state machine play that queue.
 * Movement takes two ways: netSyncPosition hands server positions to the component that
 * CreatureInitialComplete fetches, while the OnPathFinding overloads go through State.
 */
using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>A unit that the server moves, turns and animates.</summary>
[ForScripts]
public abstract class Role : Actor
{
    /// <summary>The effect that marks the unit as the target of a skill; 0 if there is none.</summary>
    public int SkillSelect { get; private set; }

    public override void CreatureInitialComplete()
    {
        base.CreatureInitialComplete();
        // An existing component is reused, so a repeated call adds no second one. Component must
        // be set by now. While the field is null, netSyncPosition moves nothing.
        netPathfindingCompoment = Component!.GetOrAddComponent<NetPathfindingCompoment>();
    }

    public override void UpdateCollisionmask(GEvent? e) => Data?.UpdateCollidersMask(Data.Prop[ValueType.PropCollisionMask]);

    public override void UpdateCollisionType(GEvent? e) => Data?.UpdateCollidersType(Data.Prop[ValueType.PropCollisionType]);

    public override void UpdatePropFightCamp(GEvent? e)
    {
        // The current value is passed as the fallback, so a missing property leaves the camp
        // unchanged.
        if (Data != null)
            Data.FightCamp = Data.Prop.GetPropUint(ValueType.PropFightCamp, Data.FightCamp);
    }

    public override void UpdatePropCompFlag(GEvent? e)
    {
        if (Data != null)
            Data.CreatureCompomentsDetail = Data.Prop.GetPropUint(ValueType.PropCompFlag, Data.CreatureCompomentsDetail);
    }

    public override void OnNetRotationChange(GEvent? e)
    {
        if (!Alive)
            return;
        SkinWorldDir_deg = Data.Prop[ValueType.PropRotation];
        SkinWorldDir_rad = float.DegreesToRadians(SkinWorldDir_deg);
        // For OnGround the angle is just stored above and FaceDirection stays as it was. For other
        // orientations the server's degrees are first converted to the client's direction.
        if (Data.ANIM_ORIENTATION != UnitSkinBase.ORI_TYPE.OnGround)
            Skin.FaceDirection = ConvertDirectionServer2Client(SkinWorldDir_deg);
        Skin.Face2Camera();
        Skin.UpdateSymbolsPos();
    }

    public override void ON_Server_AnimState_Play(Server_AnimState_Play message)
    {
        // A pushed animation waits behind those already queued. Without Ispush the queue is
        // emptied here and the change is forced at the end, so the new animation replaces the
        // current one.
        if (!message.Ispush)
            AnimationStateQueue.Clear();
        // Only a looping animation becomes the default; one that plays once leaves the default as
        // it was.
        if (message.Isloop)
            DefaultAnimation = message.Animname;
        if (message.Build.Length > 0 && Data != null)
            Data.Build = message.Build;
        AnimationStateQueue.Add(
            message.Animname, message.Isloop, message.Percent, message.Speed, message.ObjId, message.Build, message.Bank);
        State.OnStateEmpty(AnimationStateQueue, forceConvert: !message.Ispush);
    }

    public override void ON_Server_AnimState_Update(Server_AnimState_Update message)
    {
        // What waits while the files are loading is out of date.
        if (Skin is { FirstLoadLock: true } && message.Playlist.Count > 0)
            AnimationStateQueue.Clear();
        // The playlist is taken only when nothing is queued: a unit that still has animations
        // waiting keeps them and the list is passed over.
        if (AnimationStateQueue.Count == 0 && message.Playlist.Count > 0)
        {
            foreach (var play in message.Playlist)
                AnimationStateQueue.Add(play.Animname, play.Isloop, play.Percent, play.Speed, message.ObjId, message.Build, message.Bank);
            State.OnStateEmpty(AnimationStateQueue, forceConvert: true);
        }
        base.ON_Server_AnimState_Update(message);
    }

    public override void netSyncPosition(Server_Pos_Sync message)
    {
        // RoleInStory also receives the message. When it returns true, the position is not applied
        // here.
        if (Data == null || GameApp.Instance.StoryManager.RoleInStory(message.ObjId, message))
            return;
        // Coordinates arrive in hundredths: an X of 250 becomes 2.5.
        var position = new Vector3(message.X, message.Y, message.Z) * 0.01f;
        // Speed has the same scale, but 0 means that the message gives none, and the unit's own
        // speed applies.
        float speed = message.Speed != 0 ? message.Speed * 0.01f : Data.Prop.Speed;
        netPathfindingCompoment?.Go(message.Type, position, message.Direction, speed, message.Speedy * 0.01f);
        if (message.Action.Length > 0)
            PlayNow(message.Action, loop: true);
    }

    /// <summary>
    /// An id of -1 removes the marker, a different id replaces it, and the same id only updates the
    /// highlight. With SkillSelect at 7, a call with 9 stops 7 at once and creates 9; a following
    /// -1 stops 9 with a delay of one frame and stores 0.
    /// </summary>
    public override void UpdateSkillSelect(int displayEffectID, bool hightlightModel)
    {
        if (!Alive)
            return;
        var effects = GameApp.Instance.EffectManager;
        if (displayEffectID == -1)
        {
            if (SkillSelect != 0)
                effects.StopEffectByIdDelayFrame(this, SkillSelect, 1);
            displayEffectID = 0;
        }
        else if (displayEffectID != SkillSelect)
        {
            if (SkillSelect != 0)
                effects.StopEffectById(this, SkillSelect);
            effects.CreateEffectById(this, displayEffectID, Vector3.Zero);
        }
        SkillSelect = displayEffectID;
        Skin.ShowHighlight(hightlightModel);
    }

    /// <summary>Walks to a position. The action that was to follow the previous walk is cancelled.</summary>
    public virtual void OnPathFinding(Vector3 endPos) => OnPathFinding(new HeroPathfindingInfo(endPos));

    /// <inheritdoc cref="OnPathFinding(Vector3)"/>
    public virtual void OnPathFinding(Vector3 endPos, float arriveRd) =>
        OnPathFinding(new HeroPathfindingInfo(endPos, Math.Max(arriveRd, 2)));

    /// <inheritdoc cref="OnPathFinding(Vector3)"/>
    public virtual void OnPathFinding(string prefabName, Vector3 pos) =>
        OnPathFinding(new HeroPathfindingInfo(pos, TransformPrefab: prefabName));

    public virtual void CanclePathFinding() => State.OnIdleWithNoTag();

    /// <summary>While the queue plays, nothing may start an animation without it: the queue would continue after its end.</summary>
    public override void PlayAnimation(string name, bool loop)
    {
        if (State.CurState is ActorStateEmpty)
            PlayNow(name, loop);
        else
            base.PlayAnimation(name, loop);
    }

    public override void OnDestroy()
    {
        base.OnDestroy();
        AnimationStateQueue.Clear();
    }

    /// <summary>
    /// The public overloads meet here, so overriding this one method affects each of them.
    /// </summary>
    protected virtual void OnPathFinding(HeroPathfindingInfo path) => State.OnHeroPathfinding(path);

    /// <summary>
    /// Replaces the whole queue with one animation and forces the state to take it up. Data must
    /// not be null, because the queue entry carries the unit's id.
    /// </summary>
    void PlayNow(string name, bool loop)
    {
        AnimationStateQueue.Clear();
        AnimationStateQueue.Add(name, loop, objId: Data!.UserObjId);
        State.OnStateEmpty(AnimationStateQueue, forceConvert: true);
    }
}
