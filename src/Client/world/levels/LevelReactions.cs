/*
 * Applies server messages to the client's state: the object state becomes a log line, the entered
 * scene and its tiles go to the current map, and a story's world id goes to the level data.
 */
using Tovrin;

namespace Game;

public sealed partial class GTovrinProtocolImpl
{
    protected override void ON_Server_State_Ntf(Server_State_Ntf message) =>
        GameEvents.SetMainLogString.Raise($"Status: {message.ObjState}");

    protected override void ON_Server_Enter_Game_Rsp(Server_Enter_Game_Rsp message)
    {
        // Without a level or its map, the message is dropped and nothing is kept for later.
        if (GameApp.Instance.LevelManager?.WorldMap is not { } map)
            return;
        map.SetSceneID(message.SceneId);
        if (message.World is { } world)
            map.SaveMapdata(world.Tiles.ToByteArray(), world.Width, world.Height);
    }

    /// <summary>If the response contains no world, the player stays in the current one.</summary>
    protected override void ON_Server_Story_Enter_Rsp(Server_Story_Enter_Rsp message)
    {
        if (message.Id != 0)
            GameApp.Instance.GameData.CurLevelData.personalWorldID = (int)message.Id;
    }
}
