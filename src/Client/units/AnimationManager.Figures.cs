using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>Objects that show a figure. Whoever asks for one has it from then on.</summary>
/// <remarks>For all: <c>bIsUI</c> leaves out the light of the world.</remarks>
public sealed partial class AnimationManager
{
    /// <summary>Shows whatever is in the files of that name.</summary>
    public SceneObject GetJAnimGoByAsset(string asset, bool bLoadAsync, bool bIsUI)
    {
        var shown = new SceneObject(asset);
        Show(shown.Add<JAnimRender>(), asset, bLoadAsync, bIsUI);
        return shown;
    }

    /// <summary>Lets a figure show something else, unless it does already.</summary>
    public void ResetJAnimByAsset(JAnimRender? kar, string asset, bool bLoadAsync, bool bIsUI)
    {
        if (kar == null || kar.HasAsset(asset))
            return;
        kar.Clear();
        Show(kar, asset, bLoadAsync, bIsUI);
    }

    /// <summary>Looks like units of that kind.</summary>
    public SceneObject GetJAnimGoByBuild(string prefab, bool bLoadAsync, bool bIsUI) =>
        GetJAnimGoByBuild(prefab, AssetsOf(prefab), bLoadAsync, bIsUI);

    /// <inheritdoc cref="GetJAnimGoByBuild(string, bool, bool)"/>
    public SceneObject GetJAnimGoByBuild(string prefab, IReadOnlyList<string> assets, bool bLoadAsync, bool bIsUI) =>
        Make(prefab, assets, bLoadAsync, bIsUI, Color.White, usualBuild: prefab);

    /// <summary>Looks like units of that kind, for a window.</summary>
    /// <param name="isModelColorBlack">Only its outline is to be seen.</param>
    public SceneObject GetUIJAnimGoByBuild(string prefab, bool bLoadAsync, bool bIsUI, bool isModelColorBlack) =>
        GetUIJAnimGoByBuild(prefab, AssetsOf(prefab), bLoadAsync, bIsUI, isModelColorBlack);

    /// <inheritdoc cref="GetUIJAnimGoByBuild(string, bool, bool, bool)"/>
    public SceneObject GetUIJAnimGoByBuild(
        string prefab, IReadOnlyList<string> assets, bool bLoadAsync, bool bIsUI, bool isModelColorBlack) =>
        Make(prefab, assets, bLoadAsync, bIsUI, isModelColorBlack ? Color.Black : Color.White, usualBuild: null);

    /// <summary>Plays one animation over and over.</summary>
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

    /// <param name="usualBuild">For kinds without a row.</param>
    static SceneObject Make(
        string prefab, IReadOnlyList<string> assets, bool loadAsync, bool isUI, Color color, string? usualBuild)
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
        else if (usualBuild != null)
            figure.SetBuild(usualBuild);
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
