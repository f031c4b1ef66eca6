using System.Numerics;
using Engine.Kit;
using Game;

namespace Play.Scenes;

/// <summary>A screen made of a template and code that listens to it. Its button enters the level, in which it is opened again.</summary>
public sealed class TestScreen : LevelScene
{
    protected override string Map => "valley";

    protected override void Furnish(WorldMapManager map)
    {
        GameApp.Instance.GameData.Self.SelfUserId = 1;
        Crowd.Join(1, "player", Vector3.Zero, 0, "idle_loop");
        new TestUIMediator().Open();
    }

    sealed class TestUI : UISkin
    {
        [UIComponent("Button")]
        public UIButton Button = null!;

        [UIComponent("GameObject")]
        public Label Text = null!;
    }

    sealed class TestUIMediator : UIMediator<TestUI>
    {
        static int entries;

        protected override void bindComponent(TestUI view)
        {
            view.Text.Text += $", and this is no. {++entries}";
            view.Button.AddEventListener(UIButton.Clicked, onClickBtn);
        }

        void onClickBtn(GEvent e)
        {
            GameApp.Instance.EnterLevel(LevelTypeE.sandBox, null);
            Destory();
        }
    }
}
