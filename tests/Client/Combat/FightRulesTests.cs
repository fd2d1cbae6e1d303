using Zvk.Client.Core.Scripts;
using Zvk.Client.Scene;

namespace Zvk.Tests.Client.Combat;

/// <summary>The rules of the sample game's fights, without a scene.</summary>
public sealed class FightRulesTests : GameTest
{
    private const string Begin = """
        local book = require "Fight/book"
        local rules = require "Fight/rules"
        local function fight(stage, out, ready)
          local line, people = { "tobo", "mira", "ilse", "wren" }, {}
          for seat, name in ipairs(line) do
            if seat ~= out then people[#people + 1] = book.people[name] end
          end
          return rules.New { waves = book.Waves(stage), people = people, onCall = book.people[line[out]], ready = ready }
        end

        """;

    public FightRulesTests() => GameGlobal.InitGlobal();

    /// <summary>
    /// How many percent of the fights are won by players who choose cards at random, as many as possible, or the best. The game was
    /// balanced by these figures.
    /// </summary>
    [Theory]
    [InlineData("local choices = f:Choices() return choices[math.random(#choices)]", 98, 65, 9)]
    [InlineData("""
        local most, alike = -1, {}
        for _, choice in ipairs(f:Choices()) do
          local cards = choice.isSpecial and 9 or #choice.cards
          if cards > most then most, alike = cards, {} end
          if cards == most then alike[#alike + 1] = choice end
        end
        return alike[math.random(#alike)]
        """, 100, 98, 26)]
    [InlineData("return f:Best()", 100, 100, 67)]
    public void Stages_are_as_hard_as_they_should_be(string choose, double fourth, double fifth, double sixth)
    {
        var won = Run($$"""
            local function choose(f) {{choose}} end
            local function share(stage)
              local won = 0
              for out = 1, 4 do
                for _ = 1, 500 do
                  local f, over = fight(stage, out)
                  repeat
                    f:Draw()
                    f:Play(choose(f))
                    over = select(2, f:Dusk())
                    if over == nil and #f.foes == 0 then f:Arrive() end
                  until over ~= nil
                  if over then won = won + 1 end
                end
              end
              return won / 20
            end
            return share(4), share(5), share(6)
            """);
        Assert.Equal([fourth, fifth, sixth], won.Select(static share => Convert.ToDouble(share)), static (a, b) => Math.Abs(a - b) <= 3);
    }

    [Theory]
    // The bell draws a deep breath before its third act. A daze interrupts that, and its first act is next.
    [InlineData("local bell = foes[2] bell.act, bell.count = 3, 1 play(mira.lamp) return bell.act, bell.count, bell.dazed == nil", 1, 2, true)]
    // A foe can be dazed only once until it has acted.
    [InlineData("foes[1].count = 2 play(mira.lamp) play(mira.lamp) return foes[1].count, foes[1].dazed", 3, true)]
    // A foe is thrown to the back, and has no use of its shell until it has acted.
    [InlineData("local crab = foes[1] play(tobo.two) return foes[3] == crab, crab.tossed", true, true)]
    [InlineData("local hp = friends[3].hp friends[3].hp = 1 play(wren.one) return friends[3].hp", 97)]
    // The cards of a friend who falls are gone, and the line moves up.
    [InlineData("""
        foes[1].count, foes[1].Attack, friends[1].hp = 1, 9999, 1
        f:Dusk()
        local left = 0
        for _, pile in ipairs { f.hand, f.stack, f.laid } do
          for _, card in ipairs(pile) do
            left = left + (card == tobo and 1 or 0)
          end
        end
        return #friends, friends[1].person.name, left
        """, 2, "mira", 0)]
    [InlineData("while friends[1] do foes[1].count, foes[1].Attack, friends[1].hp = 1, 9999, 1 f:Dusk() end return select(2, f:Dusk())", false)]
    // Two foes strike the same friend in one turn: the first blow leaves some health, the second none.
    [InlineData("""
        for place = 1, 2 do
          foes[place].kind, foes[place].act, foes[place].count, foes[place].Attack = book.foes[2001], 1, 1, 1000
        end
        friends[3].hp = 1700
        local acts = f:Dusk()
        return acts[1].hits[1].left > 0, acts[2].hits[1].left
        """, true, 0)]
    // One card of each friend makes a call, but only while all three friends stand.
    [InlineData("local each = { tobo, mira, ilse } local call = f:Choice(each) table.remove(friends) return call.isCall, f:Choice(each)", true, null)]
    [InlineData("f.lamp = 5 play(mira.one, { mira }) return f.lamp, f.due", 6, 2)]
    // There is room for seven cards.
    [InlineData("f.due = 9 f:Draw() return #f.hand", 7)]
    public void A_turn_follows_the_rules_of_its_cards(string steps, params object?[] expected)
    {
        var results = Run($$"""
            local f = fight(6, 4)
            f:Arrive()
            local foes, friends = f.foes, f.friends
            local tobo, mira, ilse, wren = book.people.tobo, book.people.mira, book.people.ilse, book.people.wren
            local function play(skill, cards)
              f:Play { skill = skill, by = book.people[skill.actor], cards = cards or {} }
            end
            for _, foe in ipairs(foes) do foe.hp, foe.full = 9000, 9000 end
            {{steps}}
            """);
        Assert.Equal(expected, results.Select(static value => value is long or double ? Convert.ToInt32(value) : value));
    }

    [Fact]
    public void A_skill_with_a_single_move_can_strike_twice()
    {
        LuaManager.Instance!.DoString("require('Fight/numbers').skills[100201].powers = { 0.9, 0.9 }");
        Assert.Equal([2L], Run("return #fight(1, 4):Play({ skill = book.people.tobo.one, by = book.people.tobo, cards = {} }).hits[1].hurts"));
    }

    private static object?[] Run(string script) => LuaManager.Instance!.Env!.Run($"{Begin}math.randomseed(7)\n{script}", "test");
}
