namespace Game.Tests;

/// <summary>A player whom the login service has sent to a lobby, and who sees how often the client reconnects.</summary>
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

    public void Open() { }

    public void SetTitle(string title) => Titles.Add(title);

    public void Close() { }
}
