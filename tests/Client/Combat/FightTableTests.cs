/*
 * Checks how GameLogic turns rows of the game's tables into commands, seats, skills and the parts
 * of linked skills. The constructor makes the data manager and three actors, and the tests fill
 * further tables through Data before they ask. They also fix how bad input is met: a damaged
 * command throws, a damaged seat is logged and dropped, and a missing row gives a default or an
 * empty list.
 */
using Zvk.Client.Combat;
using Zvk.Client.Tables;
using Zvk.Schema;
using Zvk.Tests.Client.Content;
using static Zvk.Schema.InputCmdEnum;

namespace Zvk.Tests.Client.Combat;

public sealed class FightTableTests : GameTest
{
    private const int Mira = 1;
    private const int Tobo = 2;
    private const int Wren = 3;

    public FightTableTests()
    {
        Make<XlsxDataManager>();
        // Mira alone has kind 1. The cases of linked skills rely on it: she is the fighter, and
        // the two of kind 2 assist.
        Data.ActorConfig.Fill(new() { Id = Mira, Kind = 1 }, new() { Id = Tobo, Kind = 2 }, new() { Id = Wren, Kind = 2 });
    }

    private static XlsxData Data => XlsxDataManager.Data!;

    /// <summary>
    /// Empty text and null both give an empty list. In the last case the space is ignored, and
    /// order and duplicates are kept.
    /// </summary>
    [Theory]
    [InlineData("")]
    [InlineData(null)]
    [InlineData("10001,INPUT_CARD_CMD_10002, InputTap,INPUT_TAP", InputCardCmd10001, InputCardCmd10002, InputTap, InputTap)]
    public void Commands_can_be_written_as_numbers_and_in_both_spellings(string? text, params InputCmdEnum[] commands) =>
        Assert.Equal(commands, GameLogic.String2InputCmdEnumList(text));

    /// <summary>
    /// An empty entry after a comma, an unknown name and a number outside the enum each throw,
    /// though wholly empty text is allowed.
    /// </summary>
    [Theory]
    [InlineData("10001,")]
    [InlineData("INPUT_TAB")]
    [InlineData("99999")]
    public void A_damaged_sequence_of_commands_is_an_error(string text)
    {
        Data.ActorSkill.Fill(new ActorSkill { SkillId = 1, CmdStr = text });
        Assert.Throws<FormatException>(() => GameLogic.GetActorCmdList(1));
    }

    /// <summary>
    /// A fraction is cut off (1.5 becomes 1) and an empty entry is skipped silently. Entries such
    /// as "x", ".5" or a number too large for an int are logged, once each, while -1 is kept.
    /// </summary>
    [Theory]
    [InlineData("1.5,,x,2", "x", 1, 2)]
    [InlineData(".5,3", ".5", 3)]
    [InlineData("99999999999,-1", "99999999999", -1)]
    public void Damaged_seats_in_a_table_are_left_out(string text, string complaint, params int[] seats)
    {
        Data.ActorSkill.Fill(new ActorSkill { SkillId = 1, Defense = text });
        Assert.Equal(seats, GameLogic.GetSkillDefenseList(1));
        Assert.EndsWith($"\n{complaint}", Assert.Single(Logged));
    }

    /// <summary>
    /// Only the first case returns the ActorRun of 6. The others return 0 because the fighter has a
    /// delay, appears twice, an assist has a negative delay, or actor 99 has no configuration.
    /// </summary>
    [Theory]
    [InlineData(6, Mira, 0, Tobo, 0.5f, Wren, 0)]
    [InlineData(0, Mira, 0.1f, Tobo, 0, Wren, 0)]
    [InlineData(0, Mira, 0, Mira, 0, Tobo, 0)]
    [InlineData(0, Mira, 0, Tobo, -1, Wren, 0)]
    [InlineData(0, Mira, 0, 99, 0, Tobo, 0)]
    public void In_a_linked_skill_only_a_single_fighter_with_assists_runs(
        float run, int actor1, float delay1, int actor2, float delay2, int actor3, float delay3)
    {
        Data.ActorLink.Fill(new ActorLink
        {
            LinkID = 7,
            ActorRun = 6,
            Link =
            {
                new LinkInfo { ActorID = actor1, Delay = delay1 },
                new LinkInfo { ActorID = actor2, Delay = delay2 },
                new LinkInfo { ActorID = actor3, Delay = delay3 },
            },
        });
        Assert.Equal(run, GameLogic.GetLinkActorRun(7));
    }

    [Fact]
    public void A_linked_skill_says_which_actor_does_what_and_when()
    {
        Data.ActorLink.Fill(new ActorLink
        {
            LinkID = 7,
            GuestActorIds = { Wren },
            Link = { new LinkInfo { ActorID = Mira, SkillID = 11 }, new LinkInfo { ActorID = Tobo, SkillID = 21, Delay = 2 }, new LinkInfo { ActorID = Mira, SkillID = 12, Delay = 3 } },
        });
        // Linked actors come in link order with repeats, and guests follow at the end.
        Assert.Equal([Mira, Tobo, Mira, Wren], GameLogic.GetAssistEffectActorList(7));
        Assert.Equal([11, 12], GameLogic.GetSkillIDByActorLink(7, Mira));
        // Mira has two entries, and the delay of her first, 0, counts rather than 3. A mere guest
        // and an unknown link both give -1.
        Assert.Equal([0, 2, -1, -1], new[] { (7, Mira), (7, Tobo), (7, Wren), (8, Mira) }.Select(static pair => GameLogic.GetSkillDelayByActorLink(pair.Item1, pair.Item2)));
    }

    [Fact]
    public void Changing_a_list_of_skills_changes_no_table()
    {
        Data.ActorCombo.Fill(
            new() { ActorId = Mira, CardCount = 1, SkillList = { 11 } },
            new() { ActorId = Tobo, CardCount = 1, SkillList = { 21 } },
            new() { ActorId = Mira, CardCount = 2, SkillList = { 12, 13 } });
        // If this were the table's own list, clearing it would empty [12, 13] in the next check.
        GameLogic.GetSkillIDList(Mira, 2, 0).Clear();
        Assert.Equal([[11], [12, 13]], GameLogic.GetCustomSkillList(Mira));
        Assert.Empty(Logged);
        // No row has a card count of 0, so the result is empty and the three arguments are logged.
        // The log was checked to be empty just before, so the single message belongs to this call.
        Assert.Empty(GameLogic.GetSkillIDList(Mira, 0, 2));
        Assert.EndsWith("\n1  0  2", Assert.Single(Logged));
    }

    [Fact]
    public void What_no_table_has_gets_its_default()
    {
        // No table has a row 9. Unlike the search for a list of skills, these lookups fall back
        // without logging anything.
        Assert.Equal((1, 0, ""), (GameLogic.GetSkillTarget(9), GameLogic.GetSkillKind(9), GameLogic.GetLogicFile(9)));
        Assert.Equal((RoleTypeEnum.RoleTypeNormal, SpecTargetEnum.SpecTargetNone), (GameLogic.GetRoleTypeEnum(9), GameLogic.GetSpecTarget(9)));
        Assert.Empty(GameLogic.GetSkillCameraInfo(9));
        Assert.Empty(Logged);
    }
}
