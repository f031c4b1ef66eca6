namespace Packer;

/// <summary>
/// One way to turn content into what the client reads. To add one, write a class like this in a file of its own in
/// "Steps"; it is found by itself. Its jobs name the source files that they read, and run again only when one of those (or
/// the packer's code) has changed. They run side by side, so they share nothing; each adds assets, which the client loads
/// by key, and plain files. What is wrong in a source file is thrown as <see cref="SourceFile.Error(string, int)"/>.
/// </summary>
public abstract class Step
{
    public static IEnumerable<Step> All => typeof(Step).Assembly.GetTypes()
        .Where(type => type.IsSubclassOf(typeof(Step)) && !type.IsAbstract)
        .Select(type => (Step)Activator.CreateInstance(type)!);

    public abstract IEnumerable<Job> Find(SourceFolder content);
}
