using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>Creates objects that show an animated figure. The caller must destroy them.</summary>
/// <remarks><c>bIsUI</c> always means: not affected by the light of the world.</remarks>
public sealed partial class AnimationManager
{
    /// <summary>Shows the animation files of that name.</summary>
    public SceneObject GetJAnimGoByAsset(string asset, bool bLoadAsync, bool bIsUI)
    {
        var shown = new SceneObject(asset);
        Show(shown.Add<JAnimRender>(), asset, bLoadAsync, bIsUI);
        return shown;
    }

    /// <summary>Makes a figure show other animation files, unless it shows them already.</summary>
    public void ResetJAnimByAsset(JAnimRender? kar, string asset, bool bLoadAsync, bool bIsUI)
    {
        if (kar == null || kar.HasAsset(asset))
            return;
        kar.Clear();
        Show(kar, asset, bLoadAsync, bIsUI);
    }

    /// <summary>Shows a unit of that prefab.</summary>
    public SceneObject GetJAnimGoByBuild(string prefab, bool bLoadAsync, bool bIsUI) =>
        GetJAnimGoByBuild(prefab, AssetsOf(prefab), bLoadAsync, bIsUI);

    /// <inheritdoc cref="GetJAnimGoByBuild(string, bool, bool)"/>
    public SceneObject GetJAnimGoByBuild(string prefab, IReadOnlyList<string> assets, bool bLoadAsync, bool bIsUI) =>
        Make(prefab, assets, bLoadAsync, bIsUI, Color.White, defaultBuild: prefab);

    /// <summary>Shows a unit of that prefab in a window.</summary>
    /// <param name="isModelColorBlack">Show only a black silhouette.</param>
    public SceneObject GetUIJAnimGoByBuild(string prefab, bool bLoadAsync, bool bIsUI, bool isModelColorBlack) =>
        GetUIJAnimGoByBuild(prefab, AssetsOf(prefab), bLoadAsync, bIsUI, isModelColorBlack);

    /// <inheritdoc cref="GetUIJAnimGoByBuild(string, bool, bool, bool)"/>
    public SceneObject GetUIJAnimGoByBuild(
        string prefab, IReadOnlyList<string> assets, bool bLoadAsync, bool bIsUI, bool isModelColorBlack) =>
        Make(prefab, assets, bLoadAsync, bIsUI, isModelColorBlack ? Color.Black : Color.White, defaultBuild: null);

    /// <summary>Plays one animation in a loop.</summary>
    public SceneObject GetGoByPrefab(string prefab, string ani)
    {
        var shown = new SceneObject(prefab);
        UtilFunc.CreateJAnirender(shown, prefab, prefab);
        UtilFunc.PlayAni(shown, ani, isLoop: true);
        shown.Get<JAnimRender>()!.DoUpdate();
        return shown;
    }

    static List<string> AssetsOf(string prefab) =>
        DBManager.Getinstance().GetResanimAsset_defaultList().LocalAnimAsset.GetValueOrDefault(prefab)?.AnimAssets ?? [];

    /// <param name="defaultBuild">The build of prefabs without a row in the table.</param>
    static SceneObject Make(
        string prefab, IReadOnlyList<string> assets, bool loadAsync, bool isUI, Color color, string? defaultBuild)
    {
        var shown = new SceneObject(prefab);
        var figure = shown.Add<JAnimRender>();
        (figure.BLoadAsync, figure.NoLight, figure.ModelColor) = (loadAsync, isUI, color);
        figure.AddAssets(prefab);
        foreach (string asset in assets)
            figure.AddAssets(asset);
        if (DBManager.Getinstance().GetResanimAsset_defaultList().PrefabAnimAsset.TryGetValue(prefab, out var row))
        {
            figure.SetBuild(row.Build);
            figure.SetBank(row.Bank);
            figure.Play(row.DefaultAnim, ActorFaceEnum.FACING_DOWN);
        }
        else if (defaultBuild != null)
            figure.SetBuild(defaultBuild);
        figure.ShowAtOnce();
        return shown;
    }

    static void Show(JAnimRender figure, string asset, bool loadAsync, bool isUI)
    {
        (figure.BLoadAsync, figure.NoLight) = (loadAsync, isUI);
        figure.AddAssets(asset);
        figure.SetBuild(asset);
        figure.ShowAtOnce();
    }
}
