/*
 * Issues each token inside Database.Run and returns the result from there; a lobby token belongs
 * to an account name, the other two to a role id.
 */
using Servers;

namespace Game.Tests;

/// <summary>Tokens for connections that a test opens itself.</summary>
static class Tokens
{
    public static string LobbyTokenFor(this Realm realm, string account) => realm.Database.Run(() => realm.LobbyTokens.Issue(account));

    public static string GameTokenFor(this Realm realm, ulong role) => realm.Database.Run(() => realm.GameTokens.Issue(role));

    public static string ChatTokenFor(this Realm realm, ulong role) => realm.Database.Run(() => realm.Chat.AllowLogin(role));
}
