using Tovrin;

namespace Game.Tests;

/// <summary>What a member can request for the team with <see cref="Client_Instance_Team_Oper"/>.</summary>
static class TeamOperation
{
    public const int Leave = 1;
    public const int Disband = 2;

    /// <summary>The leader sends the team to the dungeon.</summary>
    public const int Start = 3;
}
