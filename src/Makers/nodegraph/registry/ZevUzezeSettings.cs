/*
 * Loads the graph editor's settings while it is constructed. The field initializer creates the
 * defaults first, and then the resource's text is read into this object.
 */
using System.Text.Json;
using Engine;
using Engine.Assets;
using Game;

namespace ZERur;

/// <summary>The authors' settings for the graph editor.</summary>
public sealed class ZevUzezeSettings
{
    public ZevUzezeBase zevUzezeBase = new();

    ZevUzezeSettings()
    {
        // Without the resource, the defaults stay.
        if (GK.LoadResource<DataAsset>("Settings/ZevUzezeSettings") is not { } file)
            return;
        try
        {
            SavedObject.Read(file.Text, this);
        }
        catch (JsonException e)
        {
            // Only JSON errors are logged here; other exceptions leave the constructor.
            Log.Error("The settings of the graph editor can't be loaded", e);
        }
    }
}
