using Pooling;

if (args is not [var source, var target])
{
    Console.Error.WriteLine("Pooling SOURCE TARGET: writes protoc's C# files of one folder to another, with pooling added");
    return 1;
}

Directory.CreateDirectory(target);
Parallel.ForEach(Directory.GetFiles(source), file =>
{
    using var input = File.OpenText(file);
    using var output = File.CreateText(Path.Combine(target, Path.GetFileName(file)));
    new PooledClasses(output).Write(input);
});
return 0;
