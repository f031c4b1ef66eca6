/*
 * Handles sewing, upgrading and questions about the properties of gear. Each request names items
 * by id, and Find accepts an id only if the item can be worn and lies in a bag that the player
 * owns, so the contents of an opened chest don't count. Sew and Upgrade take the price after all
 * other checks, then change the stack in place and call SendChanges, which saves the bag and
 * informs its viewers. Describe turns a stack into what clients show.
 */
using Tovrin;

namespace Servers;

/// <summary>
/// At a workbench, players can upgrade what they wear. That costs as much as crafting it, and also repairs it. With thread, clothes can be
/// repaired a little anywhere.
/// </summary>
sealed class GearUpgrades(Room room, PlayerActions actions, Inventory inventory, Structures structures) : RoomSystem
{
    /// <summary>In percent.</summary>
    const int RepairPerThread = 20;

    public override void Start()
    {
        actions.On(Com_Actions.Sew, (player, request) => Sew(player, request.CondItemObjId, request.TargetObjId));
        // Find gives null for ids it doesn't accept, and OfType drops these, so the answer can
        // hold fewer entries than were asked for.
        room.On(ClientMessageID.ClientEquipPropertyUpdateReq, Client_Equip_Property_Update_Req.Parser, (player, request) => player.Send(
            ServerMessageID.ServerEquipPropertyUpdate,
            new Server_Equip_Property_Update
            {
                Property = { request.ObjIds.Select(id => Find(player, id).Gear).OfType<Stack>().Select(Describe) },
            }));
        room.On(ClientMessageID.ClientEquipUpgradeReq, Client_Equip_Upgrade_Req.Parser, (player, request) =>
        {
            // Starts as a failure, so an id that isn't found is still answered, without
            // properties.
            var response = new Server_Equip_Upgrade_Rsp { ObjId = request.ObjId, ErrCode = EquipUpgradeErrCode.Fail };
            if (Find(player, request.ObjId) is ({ } bag, { } gear))
            {
                // Has to be described before Upgrade, which changes this same stack. After a
                // failed upgrade, the old and new properties are equal.
                response.OldProperty = Describe(gear);
                response.ErrCode = Upgrade(player, bag, gear);
                response.NewProperty = Describe(gear);
            }
            player.Send(ServerMessageID.ServerEquipUpgradeRsp, response);
        });
    }

    /// <summary>An item of the player that can be worn.</summary>
    (Bag? Bag, Stack? Gear) Find(Player player, int id) =>
        inventory.BagsOf(player).Find(id) is ({ } bag, { ItemKind.Slot: not EquipSlot.None } gear) && bag.Owner == player ? (bag, gear) : default;

    bool Sew(Player player, int threadItem, int clothes)
    {
        // Payment is the last condition, so a refusal costs no thread. The thread's id only tells
        // its kind: Take removes one item of that kind, which may come from another stack.
        if (Find(player, clothes) is not ({ } bag, { Left: < Stack.FullCondition } gear)
            || !gear.ItemKind.ActionsOfOthers.Contains(Com_Actions.Sew)
            || inventory.BagsOf(player).Find(threadItem).Stack?.ItemKind is not { } kind || !kind.Does.Contains(Com_Actions.Sew)
            || !inventory.Take(player, kind.Name, 1))
            return false;
        // Clothes that lack 15 percent become whole, not 5 percent better than new.
        gear.Left = Math.Min(gear.Left + RepairPerThread, Stack.FullCondition);
        inventory.SendChanges(bag);
        return true;
    }

    EquipUpgradeErrCode Upgrade(Player player, Bag bag, Stack gear)
    {
        // The science needed is at least 1, so a recipe with 0, which can be crafted anywhere,
        // still can't be used for an upgrade away from a workbench.
        if (gear.Level >= Limits.Instance.GearUpgrades || Recipe.Of(gear.Kind) is not { } recipe || structures.ScienceNear(player) < Math.Max(recipe.Science, 1))
            return EquipUpgradeErrCode.Fail;

        // Takes all materials or none, so Lack leaves both the bags and the gear as they were.
        if (!inventory.Take(player, recipe.Needs))
            return EquipUpgradeErrCode.Lack;
        (gear.Level, gear.Left) = (gear.Level + 1, Stack.FullCondition);
        inventory.SendChanges(bag);
        return EquipUpgradeErrCode.Succ;
    }

    /// <summary>Clients read the level from the "mechanism" fields.</summary>
    static Equip_Property Describe(Stack gear)
    {
        // Whatever isn't a weapon is described as armor, hats and backpacks too; the other part
        // stays null.
        bool isWeapon = gear.ItemKind.Slot == EquipSlot.Weapon;
        return new Equip_Property
        {
            ObjId = gear.Id,
            Equiptype = isWeapon ? EquipType.Weapon : EquipType.Armor,
            Weapon = isWeapon
                ? new Weapon_Property { AttackValue = gear.Damage, AttackRange = (int)(gear.ItemKind.Reach * 100), AttackMechanism = gear.Level }
                : null,
            Armor = isWeapon ? null : new Armor_Property { DefenseAbsorb = gear.Guard, DefenseMechanism = gear.Level },
            Skillid = gear.ItemKind.SkillId,
            EquipName = gear.Text,
            Isfulllevel = gear.Level == Limits.Instance.GearUpgrades,
        };
    }
}
