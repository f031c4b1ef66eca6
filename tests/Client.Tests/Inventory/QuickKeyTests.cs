using Tovrin;

namespace Game.Tests;

public sealed class QuickKeyTests
{
    /// <summary>Otherwise, players could never learn where their axe is.</summary>
    [Fact]
    public void Items_KeepTheirQuickKey() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        Send(bag_type.Inventorybag, "twigs", "axe", "berries");
        AwaitKeys("axe,berries,,,,");

        // The player takes the axe in hand, eats the berries and finds a potion.
        Send(bag_type.Inventorybag, "potion", "twigs");
        Send(bag_type.Equipbag, "axe");
        AwaitKeys("axe,,potion,,,");
        Send(bag_type.Inventorybag, "potion", "twigs", "berries");
        AwaitKeys("axe,berries,potion,,,");

        void Send(bag_type bag, params string[] items) => client.SendFromServer((ServerMessageID.ServerAllBagNtf, new Server_All_Bag_Ntf
        {
            OwnerObjid = (int)GameApp.Instance.UnitManager.UserObjId, Type = bag, Maxsize = bag == bag_type.Equipbag ? 4 : 35,
            Info =
            {
                items.Select((item, index) => new Common_Item
                {
                    ItemObjid = (int)bag * 100 + index, Type = bag, Index = index + 1, Num = 1, PrefabName = item, EquipSlot = item == "axe" ? 1 : 0,
                    Acions = { item is "berries" or "potion" ? [Com_Actions.Eat] : [] },
                }),
            },
        }));
    });

    static void AwaitKeys(string expected)
    {
        string keys = "";
        Headless.Until(() => (keys = (string)LuaInstance.luaEnv.Run("""
            local slots, keys = uiMgr.open.MainWnd:Child 'hands.slots', {}
            for index = 1, 6 do keys[index] = slots:GetChildAt(index - 1):GetChild('icon').Url:match '[^/]*$' end
            return table.concat(keys, ',')
            """)[0]!) == expected, expected, () => keys);
    }
}
