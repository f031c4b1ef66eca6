using Play;

return args switch
{
    [] => PlayCommand.Run(server: null),
    ["--server", var address] => PlayCommand.Run(address),
    ["scene", .. var rest] => SceneCommand.Run(rest),
    _ => Help(),
};

static int Help()
{
    Console.WriteLine("""
        (nothing)                                                  plays, with servers of its own
        --server URL                                               plays at another login service
        scene [NAME] [--size WIDTHxHEIGHT] [--shot FILE.png]       looks at a test scene; no name lists them
        scene window BagWnd                                        looks at one of the game's windows, with example data
        """);
    return 1;
}
