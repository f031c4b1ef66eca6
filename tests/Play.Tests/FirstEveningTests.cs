/*
 * Plays the client against sample servers that run from a temporary folder. Each test starts a
 * LocalWorld, puts what the client needs into the AppContext and then plays inside
 * FreshClient.Run, whose static lambdas can't capture locals of the test. The tests cover coming
 * back after a restart of the servers, the list of people, a lost connection and the sound.
 */
using Engine.Audio;
using Engine.Display;
using Engine.Ui;
using Game;
using Game.Tests;
using Servers;

namespace Play.Tests;

/// <summary>The whole client against the real sample servers, as a player goes through it.</summary>
public sealed class FirstEveningTests : IDisposable
{
    /// <summary>
    /// Both worlds of the restart test use this folder, so what the first one saves is there for
    /// the second. It may only be deleted once the servers are off.
    /// </summary>
    readonly string folder = Directory.CreateTempSubdirectory("world-").FullName;

    public void Dispose() => Directory.Delete(folder, recursive: true);

    [Fact]
    public void WhoComesBackStandsWhereHeLeft()
    {
        using (var world = new LocalWorld(folder))
        {
            AppContext.SetData("service", world.Login.Url);
            // The role's X is stored in hundredths, so 350 means 3.5 in the world. A delegate is
            // passed instead of a number because the value has to be read anew at each check.
            AppContext.SetData("known place", () => world.Realms[0].Players.RolesOf("wren")[0].X / 100f);
            FreshClient.Run(static () =>
            {
                using var player = Newcomer.SignUp();
                player.SettleDown("hat", "color");
                float start = Newcomer.Place.X;
                player.HoldUntil(Key.D, () => Newcomer.Place.X > start + 3);
                var known = (Func<float>)AppContext.GetData("known place")!;

                // While he walks the server follows him by guess, and may be right for a moment.
                int right = 0;
                // Counts matches in a row: nine matches and then a miss set the count back to 0,
                // and ten more are needed.
                Newcomer.Until(() => (right = Math.Abs(known() - Newcomer.Place.X) < 0.02f ? right + 1 : 0) == 10,
                    "the server knows where he stopped");
                // The AppContext carries place and look over to the second client, which runs
                // after this world is gone.
                AppContext.SetData("place", Newcomer.Place.X);
                AppContext.SetData("look", Newcomer.Look);
            });
        }

        // The servers were off in between.
        using (var world = new LocalWorld(folder))
        {
            AppContext.SetData("service", world.Login.Url);
            FreshClient.Run(static () =>
            {
                using var player = Newcomer.LogIn();
                Newcomer.SeesHimselfInTheWorld();
                Assert.Equal((float)AppContext.GetData("place")!, Newcomer.Place.X, 0.1f);
                Assert.Equal(AppContext.GetData("look"), Newcomer.Look);

                // What he is asked about his role isn't asked at the login.
                Newcomer.SeesNoMore("hint");
                LuaInstance.luaEnv.Run("require('LoginFlow').LeaveRoom()");
                player.Click("delete");
                Newcomer.Sees("yes");
                // The question is still open here. Logging out has to close it, which the last
                // line checks.
                LuaInstance.luaEnv.Run("require('LoginFlow').LogOut()");
                Newcomer.Sees("enter");
                Newcomer.SeesNoMore("yes");
            });
        }
    }

    [Fact]
    public void TheMenuTellsWhoIsHere()
    {
        using var world = new LocalWorld(folder);
        AppContext.SetData("service", world.Login.Url);
        FreshClient.Run(static () =>
        {
            using var player = Newcomer.SignUp();
            player.SettleDown();
            player.Click("menu");
            player.Click("people");
            // The pattern matches exactly one row, so an empty list or a second person keeps the
            // test waiting.
            Newcomer.Until(() => Newcomer.Rows("people") is ["Wren"]);
        });
    }

    [Fact]
    public void ALostLineIsToldOfUntilItIsBack()
    {
        using var world = new LocalWorld(folder);
        AppContext.SetData("service", world.Login.Url);
        // The peers are looked up when the delegate is called, so it drops the connections that
        // exist at that moment, those of the game and those of the lobby.
        AppContext.SetData("cut", () =>
        {
            foreach (var peer in world.Realms[0].Games[0].Peers.Concat(world.Realms[0].Lobby.Peers))
                peer.Drop();
        });
        FreshClient.Run(static () =>
        {
            using var player = Newcomer.SignUp();
            player.SettleDown();

            // The window of the first way in may still be fading out.
            Newcomer.SeesNoMore("hint");
            ((Action)AppContext.GetData("cut")!)();
            Newcomer.Until(() => GRoot.Instance.ModalWaiting);
            Newcomer.Sees("hint");
            // The waiting sign has to be gone by the time the loading text shows, so the two never
            // block the player together.
            Assert.False(GRoot.Instance.ModalWaiting);
            Newcomer.SeesNoMore("hint");
            player.Click("menu");
            Newcomer.Sees("ways");
        });
    }

    [Fact]
    public void ANewcomerHearsTheLoginAndTheWorld()
    {
        using var world = new LocalWorld(folder);
        AppContext.SetData("service", world.Login.Url);
        FreshClient.Run(static () =>
        {
            var ears = new RecordingDevice();
            // The device is opened before the sign-up, so that the sound of the login already
            // reaches it.
            Speakers.Open(ears);
            using var player = Newcomer.SignUp();
            Newcomer.Until(Hears);
            player.SettleDown();

            // What played before fades out.
            Newcomer.Until(static () => SoundManager.Instance.BPlaying(SoundManager.Instance.m_StageCamera, SoundEvent.BGMWorld));
            Newcomer.Until(static () => !SoundManager.Instance.BPlaying(SoundManager.Instance.m_StageCamera, "music/login"));
            // Drops the samples recorded during the change of music, so the last check needs new
            // sound.
            ears.Clear();
            Newcomer.Until(Hears);

            // Each call judges the samples since the one before, because it empties the recording.
            // Samples up to 0.01 count as silence.
            bool Hears()
            {
                bool heard = ears.Heard.Any(static sample => Math.Abs(sample) > 0.01f);
                ears.Clear();
                return heard;
            }
        });
    }
}
