using Game;
using Play;

const string Messages = "--messages";
const string NoProxy = "no_proxy";

Console.SetOut(new UnheardWriter(Console.Out));
Console.SetError(new UnheardWriter(Console.Error));

// Who reaches the web through a proxy finds the servers on his own machine without it.
string? direct = Environment.GetEnvironmentVariable(NoProxy) ?? Environment.GetEnvironmentVariable(NoProxy.ToUpperInvariant());
Environment.SetEnvironmentVariable(NoProxy, $"127.0.0.1,{direct}");

NetworkLog.Wanted = args.Contains(Messages);
return args.Where(word => word != Messages).ToArray() switch
{
    [] => PlayCommand.Run(server: null),
    ["--server", var address] => PlayCommand.Run(address),
    ["--updates", var folder] => PlayCommand.Run(server: null, folder),
    ["--record"] => SessionCommand.Record(),
    ["--record", var file] => SessionCommand.Record(file),
    ["--replay", .. var what] when what.Any(word => !word.StartsWith('-')) => SessionCommand.Replay(what),
    [SessionCommand.NextRun, var folder, .. var options] => SessionCommand.GoOn(folder, unseen: options.Length > 0),
    ["scene", .. var rest] => SceneCommand.Run(rest),
    ["tools", .. var rest] => SceneCommand.Run(["toolmenu", .. rest]),
    _ => Help(),
};

static int Help()
{
    Console.WriteLine($"""
        (nothing)                                                  plays, with servers of its own
        --server URL                                               plays at another login service
        --updates FOLDER                                           fetches what is newer in another packed folder, then plays
        --messages                                                 with either of these: writes down what client and servers say
        --record [FILE]                                            plays as a newcomer and keeps the session; F12 plays it back
        --replay FILE... [--loop] [--unseen]                       plays such files back, one after the other, without a player
        scene [NAME] [--size WIDTHxHEIGHT] [--shot FILE.png]       looks at a test scene; no name lists them
        scene window BagWnd                                        looks at one of the game's windows, with example data
        tools                                                      makers' tools and test screens, to choose from

        What the game keeps and writes down lies in {Engine.Folders.Persistent}:
        logForVrk.txt has the milestones of connecting, and with --messages NetworkReport.txt and the files beside it all messages.
        """);
    return 1;
}
