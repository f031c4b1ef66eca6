namespace Packer;

/// <summary>
/// A step that converts some of the content for the client. To add one, add a subclass in the folder "Steps"; it is found
/// automatically. A step returns jobs with the source files that they read. Jobs run again only when one of these files or the
/// packer itself has changed. They run in parallel, so they must not share any data. Their output consists of assets, which the
/// client loads by key, and files, which it reads by path. Errors in a source file are thrown with
/// <see cref="SourceFile.Error(string, int)"/>.
/// </summary>
public abstract class Step
{
    public static IEnumerable<Step> All => typeof(Step).Assembly.GetTypes()
        .Where(type => type.IsSubclassOf(typeof(Step)) && !type.IsAbstract)
        .Select(type => (Step)Activator.CreateInstance(type)!);

    public abstract IEnumerable<Job> Find(SourceFolder content);
}
