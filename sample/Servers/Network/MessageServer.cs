using System.Net;
using System.Net.Sockets;
using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>A server on a free port of this machine. It passes each message to the handlers that were registered for it.</summary>
/// <param name="database">
/// Saves what the handlers change; null if they change no records. All servers of a world share it, so only one of them handles a
/// message at a time.
/// </param>
public abstract class MessageServer(Database? database = null) : IDisposable
{
    readonly Dictionary<uint, Action<Peer, ByteString>> handlers = [];
    readonly List<Peer> peers = [];
    readonly Lock gate = database?.Gate ?? new Lock();
    TcpListener? listener;
    bool closed;

    /// <summary>Whether messages are encrypted.</summary>
    public bool Crypto { get; set; } = true;

    /// <summary>Changes apply to new connections.</summary>
    public Faults Faults { get; set; } = new();

    /// <summary>A silent client gets a ping after this time, and is disconnected after twice the time. Changes apply to new connections.</summary>
    public TimeSpan ClientTimeout { get; set; } = TimeSpan.FromSeconds(30);

    /// <summary>Receives each message before it is handled.</summary>
    public Action<ClientMessageID, ByteString>? Watcher { get; set; }

    public int Port { get; private set; }

    /// <summary>The connected clients, longest connected first.</summary>
    public IReadOnlyList<Peer> Peers
    {
        get
        {
            lock (gate)
                return [.. peers];
        }
    }

    public void Start()
    {
        listener = new TcpListener(IPAddress.Loopback, port: 0);
        listener.Start();
        Port = ((IPEndPoint)listener.LocalEndpoint).Port;
        _ = ConnectionListener.Open(listener, socket => Serve(new Peer(socket, Faults, Crypto, ClientTimeout, Receive)));
    }

    /// <summary>Disconnects all clients. Their last changes are in the records when this returns.</summary>
    public void Dispose()
    {
        listener?.Dispose();
        Invoke(() =>
        {
            closed = true;
            foreach (var peer in peers.ToArray())
            {
                peer.Drop();
                End(peer);
            }
            OnClosed();
        });
        GC.SuppressFinalize(this);
    }

    /// <summary>Registers a handler. A message can have several.</summary>
    protected void On<T>(ClientMessageID id, MessageParser<T> parser, Action<Peer, T> handle) where T : IMessage<T> =>
        handlers[(uint)id] = handlers.GetValueOrDefault((uint)id) + ((peer, body) =>
        {
            var message = parser.ParseFrom(body);
            Try(() => handle(peer, message));
        });

    /// <summary>Runs work when no message is being handled, and waits for it. All of its changes are saved together.</summary>
    protected void Invoke(Action work)
    {
        lock (gate)
            work();
    }

    /// <summary>Runs work regularly, but never while a message is being handled.</summary>
    internal void Repeat(TimeSpan interval, Action work) => _ = RepeatAsync(interval, work);

    /// <summary>The server is closing, and all clients are disconnected.</summary>
    protected virtual void OnClosed() { }

    internal bool IsEmpty => peers.Count == 0;

    protected virtual void OnDisconnected(Peer peer) { }

    async Task RepeatAsync(TimeSpan interval, Action work)
    {
        using var timer = new PeriodicTimer(interval);
        while (!closed && await timer.WaitForNextTickAsync())
        {
            Invoke(() =>
            {
                if (!closed)
                    Try(work);
            });
        }
    }

    async Task Serve(Peer peer)
    {
        Invoke(() =>
        {
            if (closed)
                peer.Drop();
            else
                peers.Add(peer);
        });
        await peer.Run();
        Invoke(() => End(peer));
    }

    /// <summary>Called twice if the server closes before the connection ends.</summary>
    void End(Peer peer)
    {
        if (peers.Remove(peer))
            Try(() => OnDisconnected(peer));
    }

    /// <summary>An error in one handler or task doesn't stop the others.</summary>
    void Try(Action action)
    {
        try
        {
            action();
        }
        catch (Exception e)
        {
            Console.Error.WriteLine($"Error in {GetType().Name}: {e}");
        }
    }

    void Receive(Peer peer, uint id, ByteString body) => Invoke(() =>
    {
        if (closed)
            return;
        Watcher?.Invoke((ClientMessageID)id, body);
        if (handlers.TryGetValue(id, out var handle))
            handle(peer, body);
    });
}
