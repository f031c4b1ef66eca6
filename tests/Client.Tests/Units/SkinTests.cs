/*
 * Checks how a unit's skin turns, fades, scales, places its label and chooses what to show. Tests
 * start UnitStage, get a unit from it, often through Make, and then change it through skin calls,
 * properties or server messages. Time only moves when a test lets frames run, so the checks right
 * after a call cover immediate effects and those after Pass cover gradual ones. The flag
 * IsDomesticVersion is static and is set before the action or effect that depends on it.
 */
using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;
using Tovrin;
using static Game.UnitSkinBase;

namespace Game.Tests;

public sealed class SkinTests
{
    [Fact]
    public void Orientation_DeterminesTheRotation() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        Camera.Main!.Transform.EulerAngles = new Vector3(40, 30, 0);
        // The camera is turned by 30 degrees, and each unit by 45.
        (uint, Vector3)[] kinds =
        [
            (ORI_TYPE.BillBoard, new(40, 30, 0)),
            (ORI_TYPE.OnGround, new(90, 45, 0)),
            (ORI_TYPE.OnGroundFixed, new(0, 210, 0)),
            (ORI_TYPE.Fence, new(40, 30, 0)),
            (ORI_TYPE.ONLY_ANGLE, new(40, 45, 0)),
            (ORI_TYPE.OnGroundWithCamera, new(90, 75, 0)),
        ];
        // The id is the kind plus one, so the cases don't share a unit and kind 0 doesn't lead to
        // id 0. Of the expected angles, 75 is the camera's 30 plus the unit's 45, and 210 is the
        // camera's 30 plus a half turn.
        foreach (var (kind, angles) in kinds)
        {
            var transform = Make(kind + 1, kind).Skin!.PrefabRootObj!.Transform;
            var expected = Euler.ToRotation(angles);
            // A quaternion and its negative describe the same rotation, hence the absolute value.
            // A limit of 0.9999 allows a deviation of about 1.6 degrees.
            Assert.True(Math.Abs(Quaternion.Dot(expected, transform.Rotation)) > 0.9999f, $"{kind}: {transform.EulerAngles}");
        }
    });

    [Fact]
    public void FadedUnit_IsHiddenUntilItFadesIn() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var unit = Make(1);
        UnitStage.Show(unit);
        var skin = unit.Skin!;
        // The fade takes 1 second, so alpha is 0.5 halfway. The next wait brings the total to 1.1
        // seconds, past the end, and by then the object must be inactive and not just transparent.
        skin.DoLocalColorAnim(1, Color.Clear);
        Pass(0.5);
        Assert.Equal(0.5f, skin.WexaAnimRender!.ModelColor.A, 2);
        Pass(0.6);
        Assert.False(skin.SkinObj!.Active);
        skin.DoLocalColorAnim(1, Color.White);
        // A tenth of the way into the fade, the object must already be active, or the rest of the
        // fade would be invisible.
        Pass(0.1);
        Assert.True(skin.SkinObj.Active);
        Pass(1);
        Assert.Equal(Color.White, skin.WexaAnimRender.ModelColor);

        // The next unit reuses the pooled objects, and must be visible.
        skin.DoLocalColorAnim(0, Color.Clear);
        Pass(0.1);
        Assert.False(skin.Show);
        // Destroying the faded unit hands back objects that were hidden. Make(2) has to undo that
        // state, which is why both the object and its root are checked.
        UnitStage.Units.DestroyImmediately(unit);
        var next = Make(2).Skin!;
        Assert.True(next.SkinObj!.ActiveInScene && next.PrefabRootObj!.ActiveInScene);
    });

    [Fact]
    public void Unit_GrowsAtTheServersRate() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var unit = Make(1);
        UnitStage.Show(unit);
        float Size() => unit.Skin!.PrefabRootObj!.Transform.LocalScale.X;

        // Models of full size have the scale 0.6.
        (unit.Data!.AnimScaleX, unit.Data.AnimScaleY, unit.Data.AnimScaleZ) = (0.6f, 0.6f, 0.6f);
        // The data's scale of 0.6 is multiplied by the model's own 0.6, so the unit starts at
        // 0.36.
        unit.Skin!.UpdateAnimScalar();
        var fullSize = new position32 { X = 100, Y = 100, Z = 100 };
        UnitStage.Receive(ServerMessageID.ServerScaleChangeNtf,
            new Server_Scale_Change_Ntf { ObjId = 1, TargetSize = fullSize, ChangeRate = 50 });
        Pass(0.05);
        // TargetSize and ChangeRate are in hundredths. At 50 per second, 0.05 seconds add 0.025 to
        // the scale of 0.6, and 0.625 * 0.6 = 0.375. Growing from 0.6 to 1 takes 0.8 seconds, so
        // the unit is done after the next wait and must not overshoot.
        Assert.InRange(Size(), 0.36f, 0.4f);
        Pass(0.9);
        Assert.Equal(0.6f, Size(), 5);
        unit.Skin.UpdateAnimScalar(); // as when the unit is put down
        Assert.Equal(0.6f, Size(), 5);
        // No frame passes before the check: a unit that already has the target size must not
        // shrink at once because of NeedZero.
        UnitStage.Receive(ServerMessageID.ServerScaleChangeNtf,
            new Server_Scale_Change_Ntf { ObjId = 1, TargetSize = fullSize, NeedZero = true });
        Assert.Equal(0.6f, Size(), 5);
    });

    [Fact]
    public void LabelPosition_IsAboveTheHead() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var unit = Make(1);
        // The label's offset follows the model's up axis. A tilted model has an Up.Y below 1,
        // which lowers the label, and 0.6 is the scale of a model of full size.
        float scale = unit.Skin!.PrefabRootObj!.Transform.Up.Y * 0.6f;

        // The height of the label is 1.5 in the config table, or 2.1 for units with the following property.
        Assert.Equal(1.5f * scale, unit.Skin.HeadUpPosition.Y, 2);
        unit.Data!.Prop[ValueType.PropSullbeckBubbleHeigh] = 1;
        Assert.Equal(2.1f * scale, unit.Skin.HeadUpPosition.Y, 2);
    });

    [Fact]
    public void UnitWithoutFiles_ShowsAPlaceholder() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var lost = UnitStage.Create(new Common_Creature { UserObjId = 1, Prefab = "lost", Build = "lost", Bank = "lost" });
        UnitStage.Show(lost);
        Assert.Equal("noimage_large", lost.Skin!.WexaAnimRender!.BuildName);
        string shown = lost.Skin.WexaAnimRender.AnimName;
        // DoAction returns false for an animation that can't be found and leaves the current one
        // running, so the placeholder doesn't go blank.
        Assert.False(lost.Skin.DoAction("dance", loop: true, build: "", bank: "", percent: 0, speed: 1));
        Assert.Equal(shown, lost.Skin.WexaAnimRender.AnimName);
        var empty = UnitStage.Create(new Common_Creature { UserObjId = 2 });
        // A unit without any prefab name must also finish loading. If the lock were never
        // released, this wait would not succeed.
        Headless.Until(() => !empty.Skin!.FirstLoadLock);
    });

    /// <summary>The game's edition for its home country shows no skeletons that move.</summary>
    [Fact]
    public void DomesticVersion_DoesNotAnimateSkeletons() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var bones = UnitStage.Create(new Common_Creature { UserObjId = 1, Prefab = "bones", Build = "dockhare", Bank = "skeleton" });
        // The same unit plays both cases, so the second also proves that the flag is read on each
        // action and not stored when the unit is created.
        foreach (var (domestic, played) in new[] { (false, "walk"), (true, "idle5") })
        {
            IsDomesticVersion = domestic;
            bones.Skin!.DoAction("walk", loop: true, build: "", bank: "", percent: 0, speed: 1);
            Assert.Equal(played, bones.Skin.WexaAnimRender!.AnimName);
        }
    });

    [Fact]
    public void DomesticVersion_UsesItsOwnEffects() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        // The pushed object makes a variant with the suffix "_ss" available for fight_dust. No
        // such variant is pushed for aim_line, which therefore has to keep its own name in the
        // domestic version.
        GameApp.Instance.PrefabManager.Push(new SceneObject("Effect/1001/Prefabs/fight_dust_ss.prefab"));
        foreach (var (domestic, name, shown) in new[]
        {
            (false, "fight_dust", "fight_dust"), (true, "fight_dust", "fight_dust_ss"), (true, "aim_line", "aim_line"),
        })
        {
            IsDomesticVersion = domestic;
            var effect = GameApp.Instance.EffectManager.CreateEffect<EffectWithOwner>(UnitStage.Units.Self, name);
            effect.Start();
            Assert.Equal($"Effect/1001/Prefabs/{shown}.prefab", effect.EffectGameObjectRoot!.Name);
        }
    });

    /// <summary>Lets time pass in short frames, because the game limits the length of a frame.</summary>
    static void Pass(double seconds)
    {
        // Sums of 0.05 can end just below the requested time because of rounding, and the margin
        // of 0.001 prevents an extra frame then. For example, Pass(0.1) runs two frames. Times
        // between two steps are rounded up to a whole frame.
        for (double passed = 0; passed < seconds - 0.001; passed += 0.05)
            Headless.Frame(0.05);
    }

    /// <summary>
    /// The rotation of 45 degrees is sent as a property, as the orientation test needs it. The unit
    /// isn't passed to UnitStage.Show here; tests that need that do it themselves.
    /// </summary>
    static UnitBase Make(uint id, uint orientation = 0)
    {
        var properties = new Server_Prop { ObjId = id };
        properties.PropertyInt.Add(new Property_Info_int { Type = ValueType.PropRotation, Value = 45 });
        return UnitStage.Create(new Common_Creature
            { UserObjId = id, Prefab = "dockhare", Orientation = (int)orientation, Prop = properties });
    }
}
