/*
 * Builds a test screen that loads whatever path is typed into its field, with one button for each
 * way of loading. OnWake creates the controls from a table of captions and actions. Templates end
 * up in Place, which puts an instance into the scene, while data assets are written to the log.
 * Asynchronous loads do this in callbacks, so their results can appear after other buttons were
 * clicked, and the two cancel buttons address loads that are still pending.
 */
using System.Collections;
using Engine;
using Engine.Assets;
using Engine.Kit;
using Engine.Scenes;

namespace Game;

/// <summary>Lets testers load assets synchronously and asynchronously, and cancel loading.</summary>
public sealed class CreateInstanceDemo : UIBase
{
    const string SceneEnding = ".scene";
    const string Label = "Demo ";

    Field typed = null!;

    /// <summary>
    /// Read anew on each use, so a button works with the text at the time of the click, not with
    /// the text when the table was built.
    /// </summary>
    string Path => typed.Text;

    static RM Assets => RM.GetInstance();

    protected override void OnWake()
    {
        Object.GetOrAdd<Panel>();
        Object.Persistent = true;
        // The flags are static, so they apply beyond this screen.
        GLogManager.BShowGlobalLog = GLogManager.BShowNormalLog = GLogManager.BShowResLog = true;
        typed = AddField("path", "输入你想加载的路径：", 728);
        AddControl<LogView>("Log", 520, 700);
        NextRow();
        (string Caption, Action Clicked)[] buttons =
        [
            ("RM CreateInstance", () => Place(Assets.LoadResource<ObjectTemplate>(Path, refCount: 1), Label)),
            ("RM LoadSceneSync", () => StartRoutine(LoadScene())),
            ("RM CreateInstanceAsync", CreateInstanceAsync),
            ("RM CreateInstanceAsync Param1「Higher」", () => Assets.LoadResourceAsync<ObjectTemplate, string>(
                Path, static (template, name) => Place(template, name + "优先级【3】 "), Label, priority: 3, refCount: 1)),
            ("RM CreateInstanceAsync Param2", () => Assets.LoadResourceAsync<ObjectTemplate, string, int>(
                Path, static (template, name, number) => Place(template, $"{name}{number}"), Label, 2, priority: 0, refCount: 1)),
            ("RM CreateInstanceAsync Param3", () => Assets.LoadResourceAsync<ObjectTemplate, string, double, long>(
                Path, static (template, name, first, second) => Place(template, $"{name}{first + second}"),
                Label, 3, 1, priority: 0, refCount: 1)),
            ("RM LoadAllAB except scene", LoadAllAB),
            ("Cancel All Loading", () => Assets.CancelLoading()),
            ("Cancel All Cube Loading", () => Assets.CancelLoading(Path)),
            ("Setting Loading", () => Log.Info($"{Assets.LoadResource<DataAsset>(Path, refCount: 1)?.Bytes.Length} bytes")),
            ("Common Loading", () => Log.Info(Assets.LoadResource<DataAsset>(Path, refCount: 1)?.Text ?? "")),
            ("Async UI Setting Loading", () => Assets.LoadResourceAsync<DataAsset, string>(
                Path, static (asset, name) => Log.Info($"{name} --- {asset?.Text}"), Label, priority: 0, refCount: 1)),
            ("Check File ", () => Assets.IsResourceItemExists(Path)),
            ("FetchResourceItemsInResModule", FetchItems),
        ];
        // Two buttons share a row: the row ends after odd indices, so the 14 entries fill seven
        // rows.
        for (int i = 0; i < buttons.Length; i++)
        {
            AddButton(buttons[i].Caption, buttons[i].Clicked, 360);
            if (i % 2 == 1)
                NextRow();
        }
    }

    /// <summary>
    /// Shared end of the template loads. The callers compose the name from the extra arguments that
    /// the loader hands back: "Param2" gives "Demo 2", and "Param3" adds 3 and 1 to give "Demo 4".
    /// </summary>
    static void Place(ObjectTemplate? template, string name)
    {
        // A load without a result ends here, with neither an instance nor a log entry.
        if (template == null)
            return;
        template.Instantiate().Name = name;
        Log.Info($"In the scene: {name}");
    }

    void CreateInstanceAsync()
    {
        // Requests the same path ten times without waiting. The name is composed inside the
        // callback, so it shows when that load was delivered, not when it was requested.
        for (int i = 0; i < 10; i++)
            Assets.LoadResourceAsync<ObjectTemplate>(Path, template => Place(template, $"{Clock.UtcNow:O}"), priority: 0, refCount: 1);
    }

    IEnumerator LoadScene()
    {
        var load = SceneLoader.Load(Path);
        // The routine pauses here until the load has ended; the outcome is read after that.
        yield return load;
        Log.Info(load.Succeeded ? "当前场景加载完毕" : $"There is no scene \"{Path}\"");
    }

    static void LoadAllAB()
    {
        // AsEnumerable selects the LINQ Reverse, which yields the items backwards and leaves the
        // order of the shared list alone.
        foreach (var item in Assets.DataMapping!.ConfigList.AsEnumerable().Reverse())
        {
            // Matches the text anywhere in the path, not just at its end, and is case-sensitive.
            if (item.AssetRelPath.Contains(SceneEnding))
                continue;
            // Requested as object because the list mixes asset types. The callback skips assets
            // that come back null.
            Assets.LoadResourceAsync<object>(item.AssetRelPath, static asset =>
            {
                if (asset != null)
                    Log.Info($"加载：「{asset}」");
            }, priority: 0, refCount: 1);
        }
    }

    void FetchItems()
    {
        foreach (bool includeSubfolders in new[] { false, true })
            Assets.FetchResourceItemsInResModule(Path, includeSubfolders);
    }
}
