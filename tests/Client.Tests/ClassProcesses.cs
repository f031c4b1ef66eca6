using System.Diagnostics;
using System.Globalization;
using System.Reflection;
using Xunit.Runner.Common;
using Xunit.Sdk;
using Xunit.v3;

[assembly: TestFramework(typeof(Game.Tests.ClassProcesses))]

namespace Game.Tests;

/// <summary>
/// Runs test classes in parallel, each in its own process, because the client's managers are static. A class that is started alone
/// runs in this process, so that it can be debugged.
/// </summary>
public sealed class ClassProcesses : XunitTestFramework
{
    const string AutomatedFlag = "-automated";

    /// <summary>Whether other test classes are running in parallel.</summary>
    public static bool IsOneOfSeveral { get; } = Environment.GetCommandLineArgs().Contains(AutomatedFlag);

    protected override ITestFrameworkExecutor CreateExecutor(Assembly assembly) =>
        new Executor(new XunitTestAssembly(assembly, configFilePath: null));

    sealed class Executor(IXunitTestAssembly assembly) : XunitTestFrameworkExecutor(assembly)
    {
        public override async ValueTask RunTestCases(IReadOnlyCollection<IXunitTestCase> testCases, IMessageSink executionMessageSink,
            ITestFrameworkExecutionOptions executionOptions, CancellationToken cancellationToken) =>
            await new Runner().Run(TestAssembly, testCases, executionMessageSink, executionOptions, cancellationToken);
    }

    sealed class Runner : XunitTestAssemblyRunner
    {
        /// <summary>The folder with the duration of each class, in seconds.</summary>
        static readonly string durations = Directory.CreateDirectory(Path.Combine(AppContext.BaseDirectory, "durations")).FullName;

        /// <summary>
        /// Starts the longest classes first. Otherwise, a long one might run alone at the end. Until a class has run, its duration is
        /// estimated as one second per test.
        /// </summary>
        protected override List<(IXunitTestCollection Collection, List<IXunitTestCase> TestCases)> OrderTestCollections(
            XunitTestAssemblyRunnerContext ctxt) =>
            [.. base.OrderTestCollections(ctxt).OrderByDescending(static one => DurationOf(one.Collection) ?? one.TestCases.Count)];

        static string FileOf(IXunitTestCollection collection) => Path.Combine(durations, collection.UniqueID);

        static double? DurationOf(IXunitTestCollection collection) => File.Exists(FileOf(collection))
            ? double.Parse(File.ReadAllText(FileOf(collection)), CultureInfo.InvariantCulture)
            : null;

        protected override async ValueTask<RunSummary> RunTestCollection(XunitTestAssemblyRunnerContext ctxt,
            IXunitTestCollection testCollection, IReadOnlyCollection<IXunitTestCase> testCases)
        {
            if (testCases.Count == ctxt.TestCases.Count)
                return await base.RunTestCollection(ctxt, testCollection, testCases);

            long start = Stopwatch.GetTimestamp();
            var summary = new RunSummary();
            var unfinished = testCases.ToDictionary(test => test.UniqueID);
            using var process = Start(testCases);
            using var cancelled = ctxt.CancellationTokenSource.Token.Register(process.Kill);
            while (await process.StandardOutput.ReadLineAsync() is { } line)
            {
                // Ignore messages about the whole assembly, because this process sends its own.
                var message = MessageSinkMessageDeserializer.Deserialize(line, null);
                if (message is ITestCollectionMessage or IErrorMessage)
                    ctxt.MessageBus.QueueMessage(message);
                if (message is ITestCaseFinished test && unfinished.Remove(test.TestCaseUniqueID))
                    summary.Aggregate(new RunSummary
                    {
                        Total = test.TestsTotal,
                        Failed = test.TestsFailed,
                        Skipped = test.TestsSkipped,
                        NotRun = test.TestsNotRun,
                        Time = test.ExecutionTime,
                    });
            }
            await process.WaitForExitAsync();
            File.WriteAllText(FileOf(testCollection), Stopwatch.GetElapsedTime(start).TotalSeconds.ToString(CultureInfo.InvariantCulture));
            if (unfinished.Count > 0 && !ctxt.CancellationTokenSource.IsCancellationRequested)
                summary.Aggregate(await FailTestCollection(ctxt, testCollection, unfinished.Values,
                    new InvalidOperationException($"The process of this class ended with {process.ExitCode} before its tests did")));
            return summary;
        }

        static Process Start(IReadOnlyCollection<IXunitTestCase> tests) => Process.Start(new ProcessStartInfo("dotnet",
            [typeof(ClassProcesses).Assembly.Location, AutomatedFlag, "async",
                .. tests.SelectMany(test => new[] { "-run", SerializationHelper.Instance.Serialize(test) })])
        {
            RedirectStandardOutput = true,

            // Each test loads the client again. Protecting the memory of the loaded code would take a tenth of the processor time.
            Environment = { ["DOTNET_EnableWriteXorExecute"] = "0" },
        })!;
    }
}
