namespace Game;

public enum RouteType
{
    None,
    Zone,
    Server,
    LoginPosition,
    Name,
    NameData,
}

/// <summary>Selects the servers behind a gateway that receive a message.</summary>
[NotReplaceable]
public abstract class RouteInfoBase(RouteType type) : KyrostBufferBase
{
    public RouteType RouteType = type;

    /// <summary>Whether the message may be dropped if no server is online.</summary>
    public bool AllowLost = true;

    /// <returns>An empty route, or null for types without further fields.</returns>
    public static RouteInfoBase? CreateRouteInfo(RouteType type) => type switch
    {
        RouteType.Zone => new ZoneRouteInfo(),
        RouteType.Server => new ServerRouteInfo(),
        RouteType.Name => new NameRouteInfo(),
        RouteType.NameData => new NameDataRouteInfo(),
        _ => null,
    };

    public RouteInfoBase CopyInstance() => (RouteInfoBase)MemberwiseClone();

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        buffer.SerializeEnum(ref RouteType);
        buffer.Serialize(ref AllowLost);
    }
}

[NotReplaceable]
public sealed class ZoneRouteInfo() : RouteInfoBase(RouteType.Zone)
{
    public uint TypeId;
    public uint ZoneId;

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        base.Serialize(buffer);
        buffer.Serialize(ref TypeId);
        buffer.Serialize(ref ZoneId);
    }
}

[NotReplaceable]
public sealed class ServerRouteInfo() : RouteInfoBase(RouteType.Server)
{
    public ulong ServerId;

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        base.Serialize(buffer);
        buffer.Serialize(ref ServerId);
    }
}

[NotReplaceable]
public class NameRouteInfo(RouteType type = RouteType.Name) : RouteInfoBase(type)
{
    public string? ServiceName;

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        base.Serialize(buffer);
        buffer.Serialize(ref ServiceName);
    }
}

[NotReplaceable]
public sealed class NameDataRouteInfo() : NameRouteInfo(RouteType.NameData)
{
    public string? UserData;

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        base.Serialize(buffer);
        buffer.Serialize(ref UserData);
    }
}
