using Tovrin;

namespace Game;

/// <summary>Makes a unit an NPC, which the player can talk to, and which also speaks on its own.</summary>
[ForScripts]
public sealed class NPCComponent : BaseComponent
{
    readonly List<NPCAutoTalk> npcAutoTalk = [];

    public uint npcObjId { get; private set; }

    /// <summary>The id of the NPC's row in the NPC table.</summary>
    public int npcConfigId { get; private set; }

    public NpcTalk? npcTalk { get; private set; }

    /// <summary>The id of the local player's unit, not of the NPC.</summary>
    public uint selfObjId => GameApp.Instance.UnitManager.UserObjId;

    /// <summary>Whether the player is talking to the NPC.</summary>
    public bool talkState => npcTalk?.TalkingState == true;

    /// <summary>Adds the component if the server has sent an NPC.</summary>
    public static void AddTo(UnitBase unit, Common_Creature data)
    {
        if (data.NpcConfigid != 0)
            unit.Component!.GetOrAddComponent<NPCComponent>().Init(data.UserObjId, data.NpcConfigid);
    }

    public void Init(uint objId, int configId)
    {
        Release();
        (npcObjId, npcConfigId) = (objId, configId);
        string entries = DBManager.Getinstance().GetResnpcscript(configId)?.AutoTalk ?? "";
        foreach (string entry in entries.Split(';', StringSplitOptions.RemoveEmptyEntries))
        {
            if (NPCAutoTalk.Create(this, entry) is { } talk)
                npcAutoTalk.Add(talk);
        }
        npcTalk = new NpcTalk(this);
        Enable = true;
    }

    public override void Update()
    {
        foreach (var talk in npcAutoTalk)
            talk.Update();
    }

    public override void poolRecycle()
    {
        Release();
        base.poolRecycle();
    }

    void Release()
    {
        npcTalk?.Destroy();
        npcTalk = null;
        npcAutoTalk.ForEach(static talk => talk.Destroy());
        npcAutoTalk.Clear();
    }
}
