/*
 * Runs the engine's web client against a small HTTP server in the same process. The constructor
 * binds a listener to a free loopback port and starts Serve, which echoes method, path and body
 * until Dispose closes the listener. The tests start a request and hand it to Finish, which waits
 * for Done before the text, status or error is read. One test reads file URLs instead and needs no
 * reply from the server.
 */
using System.Net;
using System.Net.Sockets;
using System.Text;
using Engine.Web;
using WebRequest = Engine.Web.WebRequest;

namespace Engine.Tests.Web;

public sealed class WebRequestTests : IDisposable
{
    readonly HttpListener server;
    readonly string address;

    public WebRequestTests()
    {
        (server, address) = Listen();
        _ = Serve();
    }

    public void Dispose() => server.Close();

    [Fact]
    public void WebRequest_ReportsResponsesAndErrors()
    {
        var form = new WebForm();
        form.Add("name", "Ünal");
        form.Add("picture", [1, 2, 3], "a.png", "image/png");

        // Serve puts a space before the body, so the echo of a GET without a body ends in one.
        Assert.Equal("GET /hello ", Finish(WebRequest.Get(address + "hello")).Text);
        Assert.Equal("POST /json {\"a\":1}", Finish(WebRequest.PostJson(address + "json", "{\"a\":1}")).Text);
        string posted = Finish(WebRequest.PostForm(address + "form", form)).Text;
        Assert.Contains("Ünal", posted);
        Assert.Contains("filename=a.png", posted);

        var missing = Finish(WebRequest.Get(address + "missing"));
        Assert.Equal(404, missing.Status);
        Assert.Contains("404", missing.Error);
        // The reply "GET /hello " has 11 bytes, so it breaks the limit of 3.
        Assert.Contains("more than 3 bytes", Finish(WebRequest.Get(address + "hello", sizeLimit: 3)).Error);
        Assert.Contains("100 ms", Finish(WebRequest.Get(address + "never", timeoutMilliseconds: 100)).Error);
        // Even an address that isn't a URL must lead to a finished request with an error, because
        // Finish waits for Done.
        Assert.NotNull(Finish(WebRequest.Get("nonsense")).Error);
    }

    [Fact]
    public void FilesOutsideTheGamesFolders_CannotBeRead()
    {
        string inside = Path.Combine(Folders.Packaged, "fonts", "LICENSES.txt");
        Assert.Equal(File.ReadAllText(inside), Finish(WebRequest.Get("file://" + inside)).Text);
        Assert.Contains("outside", Finish(WebRequest.Get("file:///etc/hostname")).Error);
    }

    /// <summary>
    /// The listener can't choose a free port itself. Another program may take the port in the meantime, so try again in that
    /// case.
    /// </summary>
    static (HttpListener Server, string Address) Listen()
    {
        while (true)
        {
            using var probe = new TcpListener(IPAddress.Loopback, 0);
            probe.Start();
            // The port must be read before the probe stops. HttpListener accepts only prefixes
            // that end in a slash, so the tests append their paths without one.
            string address = $"http://127.0.0.1:{((IPEndPoint)probe.LocalEndpoint).Port}/";
            probe.Stop();
            var server = new HttpListener { Prefixes = { address } };
            try
            {
                server.Start();
                return (server, address);
            }
            catch (HttpListenerException)
            {
                // Try another port.
            }
        }
    }

    static WebRequest Finish(WebRequest request)
    {
        Assert.True(SpinWait.SpinUntil(() => request.Done, TimeSpan.FromMinutes(2)),
            $"{request.Url} isn't done. Status: {request.Status} {request.Error}");
        return request;
    }

    async Task Serve()
    {
        while (true)
        {
            HttpListenerContext context;
            try
            {
                context = await server.GetContextAsync();
            }
            catch (Exception e) when (e is HttpListenerException or ObjectDisposedException)
            {
                // Closing the listener makes the pending call throw, which ends the loop.
                return;
            }
            string path = context.Request.Url!.AbsolutePath;
            // The request stays unanswered, so the client's time limit has to end it.
            if (path == "/never")
                continue;
            using var reader = new StreamReader(context.Request.InputStream, Encoding.UTF8);
            string text = $"{context.Request.HttpMethod} {path} {await reader.ReadToEndAsync()}";
            // Close sends the headers together with the body, so the status has to be set first.
            context.Response.StatusCode = path == "/missing" ? 404 : 200;
            context.Response.Close(Encoding.UTF8.GetBytes(text), willBlock: false);
        }
    }
}
