using System.Net;
using System.Net.Sockets;
using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>Listens on a free port of this machine and hands each message to what a server registered for it.</summary>
/// <param name="database">Keeps what its work changes; none when that is nothing.</param>
public abstract class MessageServer(Database? database = null) : IDisposable
{
    readonly Dictionary<uint, Action<Peer, ByteString>> handlers = [];
    readonly List<Peer> peers = [];
    readonly object gate = new();
    TcpListener? listener;
    bool closed;

    /// <summary>Whether clients are told to encipher.</summary>
    public bool Crypto { get; set; } = true;

    /// <summary>For connections that begin from now on.</summary>
    public Faults Faults { get; set; } = new();

    /// <summary>How long a client may say nothing; for connections that begin from now on.</summary>
    public TimeSpan ClientTimeout { get; set; } = TimeSpan.FromSeconds(30);

    /// <summary>Told of each message before it is handled.</summary>
    public Action<ClientMessageID, ByteString>? Watcher { get; set; }

    public int Port { get; private set; }

    /// <summary>The clients that are connected, in the order they came.</summary>
    public IReadOnlyList<Peer> Peers
    {
        get
        {
            lock (gate)
                return [.. peers];
        }
    }

    /// <param name="port">0 takes any free one.</param>
    public void Start(int port = 0)
    {
        listener = new TcpListener(IPAddress.Loopback, port);
        listener.Start();
        Port = ((IPEndPoint)listener.LocalEndpoint).Port;
        _ = ConnectionListener.Open(listener, socket => Serve(new Peer(socket, Faults, Crypto, ClientTimeout, Receive)));
    }

    /// <summary>Stops listening and drops everybody. What their leaving changes is saved when it returns.</summary>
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

    /// <summary>Handlers of one server run one at a time. A message may have several. One that fails ends nobody's game.</summary>
    protected void On<T>(ClientMessageID id, MessageParser<T> parser, Action<Peer, T> handle) where T : IMessage<T> =>
        handlers[(uint)id] = handlers.GetValueOrDefault((uint)id) + ((peer, body) =>
        {
            var message = parser.ParseFrom(body);
            try
            {
                handle(peer, message);
            }
            catch (Exception e)
            {
                Console.Error.WriteLine($"{id} isn't done as it should: {e}");
            }
        });

    /// <summary>
    /// Runs work on this server from another thread, when no message is handled, and waits for its end. All that it changes is saved together.
    /// </summary>
    protected void Invoke(Action work)
    {
        if (database == null)
            Work();
        else
            database.Run(Work);

        void Work()
        {
            lock (gate)
                work();
        }
    }

    /// <summary>
    /// Runs work on this server as <see cref="Invoke"/> does, but doesn't wait for it. So the rooms ask something of the lobby, which itself waits for them at times.
    /// </summary>
    public void Post(Action work) => _ = Task.Run(() =>
    {
        try
        {
            Invoke(work);
        }
        catch (Exception e)
        {
            Console.Error.WriteLine($"A server doesn't do what another one asks: {e}");
        }
    });

    /// <summary>Does something again and again, but never while a message is handled.</summary>
    internal void Repeat(TimeSpan interval, Action work) => _ = RepeatAsync(interval, work);

    /// <summary>Nobody is connected, and nobody will be.</summary>
    protected virtual void OnClosed() { }

    /// <summary>Nobody is connected now.</summary>
    protected bool IsEmpty => peers.Count == 0;

    /// <summary>A client has gone.</summary>
    protected virtual void OnDisconnected(Peer peer) { }

    async Task RepeatAsync(TimeSpan interval, Action work)
    {
        using var timer = new PeriodicTimer(interval);
        while (!closed && await timer.WaitForNextTickAsync())
        {
            Invoke(() =>
            {
                try
                {
                    if (!closed)
                        work();
                }
                catch (Exception e)
                {
                    Console.Error.WriteLine($"The world stumbles: {e}");
                }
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

    /// <summary>Either its connection ends first, or the server.</summary>
    void End(Peer peer)
    {
        if (!peers.Remove(peer))
            return;
        try
        {
            OnDisconnected(peer);
        }
        catch (Exception e)
        {
            Console.Error.WriteLine($"What a client's leaving changes is not kept: {e}");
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
