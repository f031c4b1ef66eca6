/*
 * Simulates two equal periods of fighting and compares what is left after each, to find objects,
 * sounds or memory that accumulate. Fight sends the messages a server would send, Pass advances
 * the game and the sound together, and CountRemaining lets caches expire before it counts. The
 * first period only warms up the client; growth is measured over the second. Both counts must be
 * taken in the same way, or their difference means nothing.
 */
using Engine.Audio;
using Engine.Scenes;
using Tovrin;

namespace Game.Tests;

public sealed class LongFightTests
{
    const int EnemiesPerFight = 6;
    const double Frame = 0.1;

    /// <summary>
    /// Continues across both calls of Fight, so an id is not reused and leftovers of an earlier
    /// enemy cannot be hidden by a new one.
    /// </summary>
    static uint nextEnemy = 8000;

    [Fact]
    public void HalfAnHourOfFights_LeavesNoObjectsOrMemory() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        SoundManager.Instance.SetListenerObj(UnitStage.Units.Self!.Skin!.SkinObj!);
        Fight(minutes: 15); // Until then, collections and caches grow to their usual size.

        // Wait for the music, which loads in the background and then stays in memory. Otherwise, only the second count includes it.
        var music = SoundManager.Instance.GetEventInstanceDic(SoundManager.Instance.m_StageCamera) ?? [];
        Headless.Until(() =>
        {
            Speakers.Update();
            return music.Values.All(sounds => sounds.TrueForAll(sound => sound.State() != PlaybackState.Starting));
        });
        var begin = CountRemaining();
        Fight(minutes: 15);
        var end = CountRemaining();
        // Counts must match exactly. Memory is set to 0 on both sides because it varies a little,
        // and has its own check.
        Assert.Equal(begin with { Memory = 0 }, end with { Memory = 0 });
        // Memory may shrink by any amount but grow by at most 100,000 bytes, spread over 540
        // enemies.
        Assert.InRange(end.Memory - begin.Memory, long.MinValue, 100_000);
        Assert.Empty(Headless.Errors);
    });

    /// <summary>Groups of enemies appear, are shot, hurt and poisoned, and die. Then the next group appears.</summary>
    static void Fight(int minutes)
    {
        const int hits = 6; // one each second
        const int pause = 4;
        // For 15 minutes this gives 900 / 10 = 90 fights with six enemies each.
        for (int fight = 0; fight < minutes * 60 / (hits + pause); fight++)
        {
            uint first = nextEnemy;
            nextEnemy += EnemiesPerFight;
            for (uint enemy = first; enemy < nextEnemy; enemy++)
                Appear(enemy);
            for (int hit = 1; hit <= hits; hit++)
            {
                for (uint enemy = first; enemy < nextEnemy; enemy++)
                    Hit(enemy, healthLeft: hits - hit);
                Pass(1);
            }
            const uint Gone = 1;
            for (uint enemy = first; enemy < nextEnemy; enemy++)
                UnitStage.Receive(ServerMessageID.ServerCreatureDisappear, new Server_Creature_Disappear { ObjId = enemy, Reason = Gone });
            // Leaves time for effects and sounds of the last hits to end before the next group
            // appears.
            Pass(pause);
        }
    }

    static void Appear(uint enemy)
    {
        // Groups start at an even id, so each has three of either kind.
        string kind = enemy % 2 == 0 ? "dockhare" : "bramblehog";
        var creature = new Common_Creature
        {
            UserObjId = enemy, Prefab = kind, CollidesType = (int)Collision_Type.Characters, Prop = new() { ObjId = enemy },
        };
        creature.Prop.PropertyInt.Add(new Property_Info_int { Type = ValueType.PropShadowsize, Value = 180 });
        UnitStage.Receive(ServerMessageID.ServerCreatureAppear, new Server_Creature_Appear { Creature = creature });
    }

    static void Hit(uint enemy, int healthLeft)
    {
        const int arrow = 4;
        const int hitEffect = 11;
        const int poisoned = 1;
        UnitStage.Receive(ServerMessageID.ServerAnimStatePlay, new Server_AnimState_Play { ObjId = enemy, Animname = "hurt" });
        UnitStage.Receive(ServerMessageID.ServerShow2DprojectileRsp, new Server_Show_2DProjectile_Rsp
            { Ownerid = UnitStage.PlayerId, Targetid = enemy, Effectname = arrow, Lefttime = 30, Boomeffect = hitEffect });
        UnitStage.Receive(ServerMessageID.ServerPlaySoundNtf, new Server_PlaySound_Ntf { ObjId = (int)enemy, Sound = "creatures/dockhare_hurt" });
        var health = new Server_Prop { ObjId = enemy };
        health.PropertyInt.Add(new Property_Info_int { Type = ValueType.PropHealthCurrent, Value = healthLeft });
        UnitStage.Receive(ServerMessageID.ServerPropChange, new Server_Prop_Change { Prop = health });
        // Health falls from 5 to 0. At 5, 3 and 1 the poison is removed, the first time before it
        // was ever added; at 4, 2 and 0 it is added. Every enemy thus disappears while still
        // poisoned, and its buff has to be cleaned up with it.
        if (healthLeft % 2 == 0)
            UnitStage.Receive(ServerMessageID.ServerAddBuff, new Server_Add_Buff
                { ObjId = enemy, Buff = new StatusBuffItem { Statusguid = 5, Statusid = poisoned, Lefetime = 5000, Stack = 100 } });
        else if (healthLeft > 0)
            UnitStage.Receive(ServerMessageID.ServerRemoveBuff, new Server_Remove_Buff { ObjId = enemy, Statusguid = 5 });
    }

    static void Pass(double seconds)
    {
        for (double passed = 0; passed < seconds; passed += Frame)
        {
            Headless.Frame(Frame);
            Speakers.Update();
        }
    }

    /// <summary>Counts what remains after the caches have expired, which takes minutes.</summary>
    static Remaining CountRemaining()
    {
        Pass(150);
        // These lists are the tests' own records. Clear alone would keep their arrays, which would
        // count as memory of the client.
        foreach (var received in new[] { Headless.Events, UnitStage.Events })
        {
            received.Clear();
            received.TrimExcess();
        }

        // Scripts keep references until their garbage is collected.
        LuaInstance.luaEnv.Collect();
        var game = GameApp.Instance;
        // The full .NET collection comes after the one for Lua, because objects that scripts still
        // refer to could not be freed.
        return new Remaining(
            World.Objects.Count, game.UnitManager.UnitDic.Count, game.EffectManager.EffectLst.Count,
            game.GameData.BuffData.BuffData.Count, Speakers.Playing, GC.GetTotalMemory(forceFullCollection: true));
    }

    /// <summary>
    /// As a record struct it compares by value and supports copies with a changed Memory.
    /// </summary>
    readonly record struct Remaining(int Objects, int Units, int Effects, int Buffs, int Sounds, long Memory);
}
