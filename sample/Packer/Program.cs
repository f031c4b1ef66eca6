using Engine.Assets;
using Packer;

if (args is not [var content, var packed, var work, var version])
{
    Console.Error.WriteLine("Packer CONTENT PACKED WORK VERSION    packs the files of CONTENT into PACKED, only what changed");
    return 1;
}
ComponentTypes.Add(typeof(Game.GCore).Assembly, nameof(Game));
using (FolderLock.Take(work))
{
    var cache = new JobCache(work, version);
    var errors = new ContentPacker(Step.All, new SourceFolder(content), cache, new PackedFolder(packed, work)).Run();
    foreach (var error in errors)
        Console.Error.WriteLine(error.ForBuild);
    return errors.Count == 0 ? 0 : 1;
}
