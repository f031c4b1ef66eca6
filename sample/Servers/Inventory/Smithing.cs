using Tovrin;

namespace Servers;

/// <summary>
/// What players wear can be made better, at a workbench. It takes as much as making it, and is as good as new then. Thread mends
/// clothes a little, anywhere.
/// </summary>
sealed class Smithing : RoomSystem
{
    /// <summary>So often.</summary>
    const int Best = 3;

    /// <summary>So much of a garment a thread brings back, in hundredths.</summary>
    const int Stitches = 20;

    readonly Belongings belongings;
    readonly Structures structures;

    public Smithing(Room room, Deeds deeds, Belongings belongings, Structures structures)
    {
        (this.belongings, this.structures) = (belongings, structures);
        deeds.On(Com_Actions.Sew, (player, request) => Sew(player, request.CondItemObjId, request.TargetObjId));
        room.On(ClientMessageID.ClientEquipPropertyUpdateReq, Client_Equip_Property_Update_Req.Parser, (player, request) => player.Send(
            ServerMessageID.ServerEquipPropertyUpdate,
            new Server_Equip_Property_Update
            {
                Property = { request.ObjIds.Select(number => Find(player, number).Gear).OfType<Stack>().Select(Describe) },
            }));
        room.On(ClientMessageID.ClientEquipUpgradeReq, Client_Equip_Upgrade_Req.Parser, (player, request) =>
        {
            var answer = new Server_Equip_Upgrade_Rsp { ObjId = request.ObjId, ErrCode = EquipUpgradeErrCode.Fail };
            if (Find(player, request.ObjId) is ({ } bag, { } gear))
            {
                answer.OldProperty = Describe(gear);
                answer.ErrCode = Improve(player, bag, gear);
                answer.NewProperty = Describe(gear);
            }
            player.Send(ServerMessageID.ServerEquipUpgradeRsp, answer);
        });
    }

    /// <summary>Something of the player's own that can be worn.</summary>
    (Bag? Bag, Stack? Gear) Find(Player player, int number) =>
        belongings.Of(player).Find(number) is ({ } bag, { Good.Slot: not EquipSlot.None } gear) && bag.Owner == player ? (bag, gear) : default;

    bool Sew(Player player, int thread, int number)
    {
        if (Find(player, number) is not ({ } bag, { Left: < Stack.Whole } gear) || !gear.Good.Suffers.Contains(Com_Actions.Sew)
            || belongings.Of(player).Find(thread).Stack?.Good is not { } good || !good.Does.Contains(Com_Actions.Sew)
            || !belongings.Take(player, good.Name, 1))
            return false;
        gear.Left = Math.Min(gear.Left + Stitches, Stack.Whole);
        belongings.Changed(bag);
        return true;
    }

    EquipUpgradeErrCode Improve(Player player, Bag bag, Stack gear)
    {
        if (gear.Level >= Best || Recipe.Of(gear.Kind) is not { } recipe || structures.ScienceNear(player) < Math.Max(recipe.Science, 1))
            return EquipUpgradeErrCode.Fail;

        // The player is kept with what it takes, and so is what has become of it.
        if (!belongings.Take(player, recipe.Needs))
            return EquipUpgradeErrCode.Lack;
        (gear.Level, gear.Left) = (gear.Level + 1, Stack.Whole);
        belongings.Changed(bag);
        return EquipUpgradeErrCode.Succ;
    }

    /// <summary>The mechanism is how often it was made better.</summary>
    static Equip_Property Describe(Stack gear)
    {
        bool isWeapon = gear.Good.Slot == EquipSlot.Weapon;
        return new Equip_Property
        {
            ObjId = gear.Number,
            Equiptype = isWeapon ? EquipType.Weapon : EquipType.Armor,
            Weapon = isWeapon
                ? new Weapon_Property { AttackValue = gear.Damage, AttackRange = (int)(gear.Good.Reach * 100), AttackMechanism = gear.Level }
                : null,
            Armor = isWeapon ? null : new Armor_Property { DefenseAbsorb = gear.Guard, DefenseMechanism = gear.Level },
            Skillid = gear.Good.Skill,
            EquipName = gear.Text,
            Isfulllevel = gear.Level == Best,
        };
    }
}
