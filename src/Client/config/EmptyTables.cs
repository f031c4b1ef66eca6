using Game;
using Google.Protobuf;

namespace PallixResource;

// No file fills these. Content may still name them.

public sealed class Resaaa;

public sealed class ResPoToExcel;

public sealed class ResaaaListImp : ResDBBaseClass
{
    internal override void Fill(IMessage list) { }
}

public sealed class ResPoToExcelListImp : ResDBBaseClass
{
    internal override void Fill(IMessage list) { }
}
