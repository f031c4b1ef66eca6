/*
 * Turns the command line into one call to PlayCommand, SessionCommand or SceneCommand, whose
 * result becomes the exit code. Before that, it wraps the console, exempts this machine from any
 * proxy, and takes out the switch for message logging, so that the patterns see only the other
 * words. The patterns are tried from top to bottom, and arguments that fit none of them end in the
 * usage text.
 */
using Game;
using Play;

const string Messages = "--messages";
const string NoProxy = "no_proxy";

// Comes first, so that everything written through Console from here on passes through the
// wrappers.
Console.SetOut(new SafeConsoleWriter(Console.Out));
Console.SetError(new SafeConsoleWriter(Console.Error));

// If the environment sets a proxy, requests to the servers on this machine must bypass it.
string? otherHosts = Environment.GetEnvironmentVariable(NoProxy) ?? Environment.GetEnvironmentVariable(NoProxy.ToUpperInvariant());
// The lower-case variable is read first and is the one written, so hosts from an upper-case one
// are carried over. The change holds for this process and those it starts.
Environment.SetEnvironmentVariable(NoProxy, $"127.0.0.1,{otherHosts}");

// This switch may stand anywhere: "--record --messages" is matched below as "--record" alone.
NetworkLog.Enabled = args.Contains(Messages);
// A server address without a scheme gets one, and loses its trailing slashes, because paths are
// appended to it. "--replay" needs at least one word that is not an option, or it ends in Help.
return args.Where(word => word != Messages).ToArray() switch
{
    [] => PlayCommand.Run(server: null),
    ["--server", var address] => PlayCommand.Run((address.Contains("://") ? address : "http://" + address).TrimEnd('/')),
    ["--updates", var folder] => PlayCommand.Run(server: null, folder),
    ["--record"] => SessionCommand.Record(),
    ["--record", var file] => SessionCommand.Record(file),
    ["--replay", .. var arguments] when arguments.Any(word => !word.StartsWith('-')) => SessionCommand.Replay(arguments),
    [SessionCommand.NextRun, var folder, .. var options] => SessionCommand.PlayNextRun(folder, unseen: options.Length > 0),
    ["scene", .. var rest] => SceneCommand.Run(rest),
    ["tools", .. var rest] => SceneCommand.Run(["toolmenu", .. rest]),
    _ => Help(),
};

static int Help()
{
    // The indentation of the closing quotes is cut from every line, so they must not stand further
    // right than the text.
    Console.WriteLine($"""
        Usage: Play [OPTIONS]

          (no options)                   Play. The servers run inside the game; games that you start later join them.
          --server URL                   Play on another game's servers. That game prints the URL in its terminal.
          --updates FOLDER               Play, and get content updates from a packed folder.
          --messages                     Also log all messages between client and servers. Works with the options above.

          --record FILE                  Play as a new player and record the session.
          --record                       The same, but keep all recordings in the game: F12 lists them.
          --replay FILE...               Play back recordings, one after another.
              --loop                         Start again after the last one.
              --unseen                       Without a window, as fast as possible.

          scene [NAME]                   Show a test scene. Without a name: list them.
              --size WIDTHxHEIGHT            Size of the window.
              --shot FILE.png                Save a screenshot and exit.
          scene window BagWnd            Show one of the game's windows with example data.
          tools                          Open the authoring tools and test screens.

        Files in {Engine.Folders.Persistent}:
          world                          Saved games
          players                        The settings of each player
          logForVrk.txt                  Log of logins and connections
          AllNetworkMsg.txt              Every message between client and servers, after a game with --messages
          NetworkReport.txt              Traffic statistics of that game, in Chinese
        A second game that runs at the same time has its own logs, in {Engine.Folders.Persistent}-2.
        """);
    // Wrong arguments also lead here, so the exit code reports a failure.
    return 1;
}
