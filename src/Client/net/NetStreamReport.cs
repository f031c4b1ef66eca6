namespace Game;

/// <summary>Writes the report of <see cref="NetStreamLogger"/>.</summary>
[NotReplaceable]
sealed class NetStreamReport(
    NetStreamLogger logger, double seconds, IReadOnlyDictionary<(string Ip, int Port), SocketValueNode> sockets)
{
    /// <summary>The estimated overhead of TCP and IP for a message.</summary>
    const int HeaderBytes = 25;

    public void Write(TextWriter file)
    {
        Title(file, "总览"); // "Overview"
        file.WriteLine($"使用时间：{(float)seconds} 秒"); // "Time in use"
        Total(file, "总发送/接收字节数", logger.AllBytes); // "All sent and received bytes"
        Total(file, "客户端发送字节数", logger.ClientAllBytes); // "Bytes that the client has sent"
        Total(file, "接收服务器字节数", logger.ServerAllBytes); // "Bytes from the server"
        Total(file, "Raw客户端发送字节数", logger.ClientRawAllBytes); // "Raw bytes that the client has sent", with message headers and pings
        Total(file, "Raw接收服务器字节数", logger.ServerRawAllBytes); // "Raw bytes from the server", with message headers and pings

        Title(file, "IP端口流量监视"); // "Bytes by address"
        foreach (var ((ip, port), bytes) in sockets)
        {
            string sizes = $"ClientRawSize:{KB(bytes.ClientSize)} KB,ServerRawSize:{KB(bytes.ServerSize)} KB";
            file.WriteLine($"[{ip}]:[{port}]------>> {sizes}");
        }

        Title(file, "TCP报文头预测"); // "Estimated size of the TCP headers"
        long headers = (long)(logger.ClientCount + logger.ServerCount) * HeaderBytes;
        long all = logger.ClientRawAllBytes + logger.ServerRawAllBytes + headers;
        // "expected additional traffic"
        file.WriteLine($"[Client Send]: Count:{logger.ClientCount},[预计流量加]：{KB((long)logger.ClientCount * HeaderBytes)}KB");
        file.WriteLine($"[Server Send]：Count:{logger.ServerCount},[预计流量加]:{KB((long)logger.ServerCount * HeaderBytes)}KB");
        file.WriteLine($"预计总流量：{KB(all)}KB，TCP预计协议头总流量：{KB(headers)}KB"); // "Estimated size of everything, and of the TCP headers"

        Title(file, "一些详细消息记录"); // "Details of some messages"
        logger.ToFileCB?.Invoke(file);

        Ranking(file, "Sort By WholeBytes:", node => node.WholeBytes, node => $"MaxByte:{node.MaxBytes} Bytes");
        Ranking(file, "Sort By MaxBytes:", node => node.MaxBytes, node => $"MaxByte:{node.MaxBytes} Bytes");
        Ranking(file, "Sort By Counts:", node => node.Count, node => $"Count Per Second:{(float)(node.Count / seconds)}");
        Ranking(file, "Sort By Predict WholeBytes:", Predicted, node => $"Predict WholeSize:{KB(Predicted(node))} KB");
    }

    void Total(TextWriter file, string label, long bytes) =>
        file.WriteLine($"[{label}]：{KB(bytes)} KB --->> 平均每秒字节数: {(float)(bytes / seconds)} Bytes"); // "average bytes per second"

    void Ranking(TextWriter file, string title, Func<NetLogNode, long> by, Func<NetLogNode, string> lastColumn)
    {
        Title(file, title);
        foreach (var node in logger.Messages.Values.OrderByDescending(by))
            file.WriteLine($"[{node.ID}]:[{node.MsgName}]=>{{ All:{KB(node.WholeBytes)}KB,Count:{node.Count},{lastColumn(node)} }}");
    }

    static void Title(TextWriter file, string title)
    {
        string line = new('=', 40);
        file.WriteLine(line);
        file.WriteLine(title);
        file.WriteLine(line);
    }

    static long Predicted(NetLogNode node) => node.WholeBytes + HeaderBytes * node.Count;

    static float KB(long bytes) => bytes / 1024f;
}
