using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>Players make things out of others. What somebody has made at a workbench once, he can make anywhere.</summary>
sealed class Crafting : Subject
{
    /// <summary>So far one reaches to set something up.</summary>
    const float Reach = 4;

    readonly Room room;
    readonly Belongings belongings;
    readonly Structures structures;

    public Crafting(Room room, Belongings belongings, Structures structures)
    {
        (this.room, this.belongings, this.structures) = (room, belongings, structures);
        room.On(ClientMessageID.ClientQueryRecipeStatusReq, Client_Query_Recipe_Status_Req.Parser, (player, _) => player.Send(
            ServerMessageID.ServerQueryRecipeStatusRsp,
            new Server_Query_Recipe_Status_Rsp { PermanentUnlockingStatus = { KnownTo(player) } }));
        room.On(ClientMessageID.ClientManufactureReq, Client_Manufacture_Req.Parser, (player, request) => player.Send(
            ServerMessageID.ServerManufactureRsp,
            new Server_Manufacture_Rsp { RecipeName = request.RecipeName, Ret = (int)Make(player, request) }));
    }

    static HashSet<string> KnownTo(Player player) => player.Role.Part<HashSet<string>>("recipes");

    make_result Make(Player player, Client_Manufacture_Req request)
    {
        string name = request.RecipeName;
        if (Recipe.Of(name) is not { } recipe)
            return make_result.MakeOtherError;
        if (recipe.Place != "" && !KnownTo(player).Contains(name) && !structures.IsNear(player, recipe.Place))
            return make_result.MakePrefabLocked;
        var place = new Vector2(request.X, request.Z) / 100;
        bool stands = StructureKind.Exists(name);
        if (stands && (Vector2.Distance(place, player.PlaceAt(room.Now)) > Reach || !structures.HasRoom(name, place)))
            return make_result.MakePosInvalid;
        if (recipe.Needs.Any(need => belongings.Count(player, need.Key) < need.Value))
            return make_result.MakeMaterialLack;
        foreach (var (kind, count) in recipe.Needs)
            belongings.Take(player, kind, count);
        if (stands)
            structures.SetUp(name, place);
        else
            GiveOrDrop(player, name, recipe.Makes);
        KnownTo(player).Add(name);
        return make_result.MakeSuccess;
    }

    void GiveOrDrop(Player player, string kind, int count)
    {
        int left = count - belongings.Give(player, kind, count);
        if (left > 0)
            belongings.Drop(kind, left, player.PlaceAt(room.Now));
    }
}
