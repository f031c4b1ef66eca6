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

/// <summary>To which of the servers behind a gate something goes.</summary>
[NotReplaceable]
public abstract class RouteInfoBase(RouteType type) : KyrostBufferBase
{
    public RouteType RouteType = type;

    /// <summary>It may be dropped when nobody is there.</summary>
    public bool AllowLost = true;

    /// <returns>An empty one; none for a type that says nothing more.</returns>
    public static RouteInfoBase? CreateRouteInfo(RouteType type) => type switch
    {
        RouteType.Zone => new ZoneRouteInfo(),
        RouteType.Server => new ServerRouteInfo(),
        RouteType.Name => new NameRouteInfo(),
        RouteType.NameData => new NameDataRouteInfo(),
        _ => null,
    };

    public RouteInfoBase CopyInstance() => (RouteInfoBase)MemberwiseClone();

    protected internal override void Carry(KyrostBuffer buffer)
    {
        buffer.CarryEnum(ref RouteType);
        buffer.Carry(ref AllowLost);
    }
}

[NotReplaceable]
public sealed class ZoneRouteInfo() : RouteInfoBase(RouteType.Zone)
{
    public uint TypeId;
    public uint ZoneId;

    protected internal override void Carry(KyrostBuffer buffer)
    {
        base.Carry(buffer);
        buffer.Carry(ref TypeId);
        buffer.Carry(ref ZoneId);
    }
}

[NotReplaceable]
public sealed class ServerRouteInfo() : RouteInfoBase(RouteType.Server)
{
    public ulong ServerId;

    protected internal override void Carry(KyrostBuffer buffer)
    {
        base.Carry(buffer);
        buffer.Carry(ref ServerId);
    }
}

[NotReplaceable]
public class NameRouteInfo(RouteType type = RouteType.Name) : RouteInfoBase(type)
{
    public string? ServiceName;

    protected internal override void Carry(KyrostBuffer buffer)
    {
        base.Carry(buffer);
        buffer.Carry(ref ServiceName);
    }
}

[NotReplaceable]
public sealed class NameDataRouteInfo() : NameRouteInfo(RouteType.NameData)
{
    public string? UserData;

    protected internal override void Carry(KyrostBuffer buffer)
    {
        base.Carry(buffer);
        buffer.Carry(ref UserData);
    }
}
