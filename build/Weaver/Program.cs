using Mono.Cecil;
using Weaver;

if (args is not [var path, var references])
{
    Console.Error.WriteLine("""
        Usage: Weaver ASSEMBLY 'REFERENCE-FOLDER;...'
        Changes an assembly so that scripts can replace its methods at run time.
        """);
    return 1;
}

using var resolver = new DefaultAssemblyResolver();
foreach (string folder in references.Split(';'))
    resolver.AddSearchDirectory(folder);

var reading = new ReaderParameters { AssemblyResolver = resolver, ReadSymbols = true, InMemory = true };
using var module = ModuleDefinition.ReadModule(path, reading);
if (HookFields.ExistIn(module))
    return 0;

var weaver = new MethodWeaver(module);
int count = 0;
foreach (var method in Selection.Of(module))
{
    weaver.Weave(method);
    count++;
}

// Write to a temporary folder first, so that an interrupted build doesn't leave a broken assembly.
string temporaryFolder = Path.Combine(Path.GetDirectoryName(path)!, "weaving");
Directory.CreateDirectory(temporaryFolder);
string woven = Path.Combine(temporaryFolder, Path.GetFileName(path));
module.Write(woven, new WriterParameters { WriteSymbols = true });
File.Move(Path.ChangeExtension(woven, "pdb"), Path.ChangeExtension(path, "pdb"), overwrite: true);
File.Move(woven, path, overwrite: true);
Directory.Delete(temporaryFolder);
Console.WriteLine($"{count} methods of {module.Name} can be replaced");
return 0;
