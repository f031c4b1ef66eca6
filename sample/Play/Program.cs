using Play;

return args switch
{
    ["scene", .. var rest] => SceneCommand.Run(rest),
    _ => Help(),
};

static int Help()
{
    Console.WriteLine("scene [NAME] [--size WIDTHxHEIGHT] [--shot FILE.png]    looks at a test scene; no name lists them");
    return 1;
}
