/*
 * Plays whole sessions through GameDriver against sample servers that keep their data in a
 * temporary folder. A test starts a LocalWorld, leaves the login URL and any server delegates in
 * the AppContext, and runs its static client code with FreshClient.Run. GameDriver.Until advances
 * the game frame by frame until a condition holds, and fails the test after two minutes. Disposing
 * the player closes the client before the servers stop.
 */
using Engine.Audio;
using Engine.Display;
using Engine.Ui;
using Game;
using Game.Tests;
using Servers;

namespace Play.Tests;

/// <summary>The whole client with the sample servers, played like a player does.</summary>
public sealed class FirstSessionTests : IDisposable
{
    /// <summary>The name of a text on the loading screen.</summary>
    const string LoadingScreen = "hint";

    /// <summary>
    /// Outlives a single LocalWorld, so the restart test can open a second one on the data of the
    /// first.
    /// </summary>
    readonly string folder = Directory.CreateTempSubdirectory("world-").FullName;

    public void Dispose() => Directory.Delete(folder, recursive: true);

    [Fact]
    public void ReturningPlayer_StandsWhereTheyLeft()
    {
        using (var world = new LocalWorld(folder))
        {
            AppContext.SetData("service", world.Login.Url);
            // Runs on the server's side and is read again at every check. The stored X is divided
            // by 100, so 1250 becomes 12.5, the unit of GameDriver.Position.
            AppContext.SetData("saved position", () => world.Realms[0].Players.RolesOf("wren")[0].X / 100f);
            FreshClient.Run(static () =>
            {
                using var player = GameDriver.SignUp();
                player.CreateCharacter("hat", "color");
                float start = GameDriver.Position.X;
                // HoldUntil runs one more frame to release the key, so the player can end up
                // further than 3 from the start. That's why the final position is read again below
                // instead of being computed.
                player.HoldUntil(Key.D, () => GameDriver.Position.X > start + 3);
                var savedPosition = (Func<float>)AppContext.GetData("saved position")!;

                // The server estimates where a walking player is, so a single correct position could be a coincidence.
                int correctPositions = 0;
                GameDriver.Until(() =>
                {
                    bool isCorrect = Math.Abs(savedPosition() - GameDriver.Position.X) < 0.02f;
                    // Until checks once per frame, so this asks for ten correct frames in a row. A
                    // single miss after nine starts again at 0.
                    correctPositions = isCorrect ? correctPositions + 1 : 0;
                    return correctPositions == 10;
                }, "the server knows where the player stopped");
                AppContext.SetData("place", GameDriver.Position.X);
                // Appearance sorts the build names before joining them, so the comparison after
                // the restart doesn't depend on their order.
                AppContext.SetData("look", GameDriver.Appearance);
            });
        }

        // The servers were restarted.
        using (var world = new LocalWorld(folder))
        {
            AppContext.SetData("service", world.Login.Url);
            FreshClient.Run(static () =>
            {
                using var player = GameDriver.LogIn();
                // Position and Appearance need a character with a loaded skin. Reading them before
                // this wait could hit a null.
                GameDriver.AwaitWorld();
                Assert.Equal((float)AppContext.GetData("place")!, GameDriver.Position.X, 0.1f);
                Assert.Equal(AppContext.GetData("look"), GameDriver.Appearance);

                // A question about a character closes when the player returns to the login.
                GameDriver.AwaitHidden(LoadingScreen);
                LuaInstance.luaEnv.Run("require('LoginFlow').LeaveRoom()");
                // Opens the question with the button "yes". It's left unanswered, so that the
                // log-out has to close it.
                player.Click("delete");
                GameDriver.AwaitVisible("yes");
                LuaInstance.luaEnv.Run("require('LoginFlow').LogOut()");
                GameDriver.AwaitVisible("enter");
                GameDriver.AwaitHidden("yes");
            });
        }
    }

    [Fact]
    public void PlayerList_ShowsThePlayersInTheRoom()
    {
        using var world = new LocalWorld(folder);
        AppContext.SetData("service", world.Login.Url);
        FreshClient.Run(static () =>
        {
            using var player = GameDriver.SignUp();
            player.CreateCharacter();
            player.Click("menu");
            player.Click("people");
            // Rows returns an empty array while the list isn't visible, so the check can start
            // before the window is open.
            GameDriver.Until(() => GameDriver.Rows("people") is ["Wren"]);
        });
    }

    [Fact]
    public void LostConnection_IsShownUntilItIsRestored()
    {
        using var world = new LocalWorld(folder);
        AppContext.SetData("service", world.Login.Url);
        // The client code can't reach the servers itself, so it calls this delegate to drop the
        // player's connections to the game and the lobby.
        AppContext.SetData("cut", () =>
        {
            foreach (var peer in world.Realms[0].Games[0].Peers.Concat(world.Realms[0].Lobby.Peers))
                peer.Drop();
        });
        FreshClient.Run(static () =>
        {
            using var player = GameDriver.SignUp();
            player.CreateCharacter();

            // The loading screen may still be fading out.
            GameDriver.AwaitHidden(LoadingScreen);
            ((Action)AppContext.GetData("cut")!)();
            GameDriver.Until(() => GRoot.Instance.ModalWaiting);
            GameDriver.AwaitVisible(LoadingScreen);
            // AwaitVisible returns without another frame once it finds the text, so this looks at
            // the very frame in which the loading screen appeared.
            Assert.False(GRoot.Instance.ModalWaiting);
            GameDriver.AwaitHidden(LoadingScreen);
            GameDriver.Until(() =>
            {
                // On fast computers, the game ignores the first clicks, because a window has just closed.
                player.Click("menu");
                // The window is looked up directly under the root. As soon as it's there the loop
                // ends, so no further click reaches the menu.
                return GRoot.Instance.GetChild("SettingWnd") != null;
            });
            GameDriver.AwaitVisible("ways"); // the buttons for leaving the game
        });
    }

    [Fact]
    public void NewPlayer_HearsMusicAtTheLoginAndInTheWorld()
    {
        using var world = new LocalWorld(folder);
        AppContext.SetData("service", world.Login.Url);
        FreshClient.Run(static () =>
        {
            var device = new RecordingDevice();
            // Has to come before SignUp, which loads the game's scene, so that the login music is
            // recorded from the start.
            Speakers.Open(device);
            using var player = GameDriver.SignUp();
            GameDriver.Until(IsAudible);
            player.CreateCharacter();

            // The login music fades out.
            GameDriver.Until(static () => SoundManager.Instance.BPlaying(SoundManager.Instance.m_StageCamera, SoundEvent.BGMWorld));
            GameDriver.Until(static () => !SoundManager.Instance.BPlaying(SoundManager.Instance.m_StageCamera, "music/login"));
            // Leftover samples of the login music would otherwise satisfy the next check.
            device.Clear();
            GameDriver.Until(IsAudible);

            // Empties the recording on each call, so a result covers only the sound since the
            // previous call. Some sample must be louder than 0.01 in either direction.
            bool IsAudible()
            {
                bool heard = device.Heard.Any(static sample => Math.Abs(sample) > 0.01f);
                device.Clear();
                return heard;
            }
        });
    }
}
