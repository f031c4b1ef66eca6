/*
 * Answers the game's login questions with fixed values and settable tokens and records the titles
 * of the wait box, so that a game from NewGame finds its lobby on this machine.
 */
namespace Game.Tests;

/// <summary>Replaces the login service and the window that shows reconnects.</summary>
sealed class TestLogin(int lobbyPort) : ILoginSession, IWaitBox
{
    public List<string> Titles { get; } = [];

    public (string Ip, int Port)? Lobby => ("127.0.0.1", lobbyPort);

    public string Token { get; set; } = "";

    public string Accountid => "ann";

    public string ClientId => "";

    public string OpenId => "";

    public string Platform => "test";

    public ulong GameRoleId { get; set; }

    public string GameToken { get; set; } = "";

    public GameApp NewGame() => new() { FairyManager = new NoFairyUtils(), LoginSession = this, WaitBox = this };

    /// <summary>
    /// Opening and closing leave Titles alone, so it collects the titles of all reconnects.
    /// </summary>
    public void Open() { }

    public void SetTitle(string title) => Titles.Add(title);

    public void Close() { }
}
