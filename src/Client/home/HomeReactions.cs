/*
 * Passes the server's messages about unlocked tiles, home level and unlock results to the current
 * home map.
 */
using Tovrin;

namespace Game;

public sealed partial class GTovrinProtocolImpl
{
    /// <summary>
    /// Null while there is no level or its map isn't a home; the handlers then leave the map data
    /// alone.
    /// </summary>
    static HomeWorldMap? HomeMap => GameApp.Instance.LevelManager?.WorldMap as HomeWorldMap;

    protected override void ON_Server_UnlockMapList(Server_UnlockMapList message) => HomeMap?.InitHomeTile(message.Unlockmaplist);

    protected override void ON_Server_Home_Level(Server_Home_Level message)
    {
        if (HomeMap is not { } map)
            return;
        map.HomeLevel = message.Homelv;
        map.HomeCoreBuildingId = message.CorebuildingId;
    }

    /// <summary>Stop repeating the request, even if it was rejected.</summary>
    protected override void ON_Server_HomeMap_Unlock(Server_HomeMap_Unlock message)
    {
        const int unlocked = 0;
        GameApp.Instance.MsgRepeatManager.RemoveRepeatMsg(ClientMessageID.ClientHomeMapUnlock);
        // Zero means success here, despite the field's name; other values leave the tile
        // unchanged.
        if (message.Succ == unlocked)
            HomeMap?.UnlockTile(message.Mapidx);
    }
}
