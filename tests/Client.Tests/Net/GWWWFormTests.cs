/*
 * Loads a GWWWForm against a small HTTP server on this computer and checks the posted body and the
 * events. One form goes through three loads: a success, a failure before anything is sent, and a
 * failure to connect. Its listeners and fields stay between loads, so the order of the steps
 * matters.
 */
using System.Net;
using System.Net.Sockets;
using System.Text;
using WebRequest = Engine.Web.WebRequest;

namespace Game.Tests;

public sealed class GWWWFormTests
{
    [Fact]
    public void PostedForm_HasItsFieldsInOrder() => FreshClient.Run(static () =>
    {
        Headless.Start();
        using var server = new TcpListener(IPAddress.Loopback, 0);
        server.Start();
        // Accepting blocks, and this thread has to drive the client in Headless.Until, so the
        // server answers on another one.
        var received = Task.Run(() => ReceiveAndRespond(server));
        var form = new GWWWForm($"http://{server.LocalEndpoint}/form");
        form.AddField("number", 7);
        form.AddField("text", "añb");
        form.AddBinaryData("file", [65, 66], "letters.bin", "application/letters");
        string? response = null;
        form.AddEventListener(GWWWForm.EVENT_WWWFORM_SUCCESS, e => response = ((WebRequest)e.Data!).Text);
        form.Load();
        Assert.True(form.BLoading);
        Headless.Until(() => !form.BLoading);
        Assert.Equal("fine", response);
        string[] parts = ["name=number", "7", "name=text", "añb", "application/letters", "name=file", "letters.bin", "AB"];
        int at = 0;
        // Each search starts where the last part was found, so a part in the wrong place gives -1
        // and fails.
        foreach (string part in parts)
            Assert.True((at = received.Result.IndexOf(part, at, StringComparison.Ordinal)) > 0, part);

        string? error = null;
        form.AddEventListener(GWWWForm.EVENT_WWWFORM_ERROR, e => error = (string?)e.Data);
        form.AddBinaryData("file", [], mimeType: "no type");
        form.Load();
        // The unusable type is noticed within Load itself, so there is nothing to wait for.
        Assert.False(form.BLoading);
        Assert.Contains("no type", error);

        error = null;
        // Removes the file with the unusable type, so that this load gets as far as the stopped
        // server.
        form.ClearField();
        server.Stop();
        form.Load();
        Headless.Until(() => !form.BLoading);
        Assert.NotNull(error);
    });

    static string ReceiveAndRespond(TcpListener server)
    {
        using var socket = server.AcceptSocket();
        var request = new StringBuilder();
        var buffer = new byte[4096];
        // A multipart body ends with its boundary, two hyphens and a line break.
        while (!request.ToString().EndsWith("--\r\n", StringComparison.Ordinal))
            request.Append(Encoding.UTF8.GetString(buffer, 0, socket.Receive(buffer)));
        socket.Send("HTTP/1.1 200 OK\r\nContent-Length: 4\r\nConnection: close\r\n\r\nfine"u8);
        return request.ToString();
    }
}
