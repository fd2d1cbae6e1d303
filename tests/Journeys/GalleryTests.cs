/*
 * Opens the gallery window directly and checks the pages whose contents change with time. The
 * first test reads end values and counts children after a number of steps. The second hangs an
 * effect into the window and compares pictures with and without it, before and after the window is
 * recycled and acquired again.
 */
namespace Zvk.Tests.Journeys;

/// <summary>Pages of the gallery where things move by themselves. Their pictures are there to be looked at.</summary>
public sealed class GalleryTests : IDisposable
{
    private readonly string _data = Directory.CreateTempSubdirectory("journey").FullName;

    public void Dispose() => Directory.Delete(_data, recursive: true);

    [Fact]
    public void In_the_gallery_numbers_count_comments_fly_and_cards_can_be_played()
    {
        using var visit = new Visit(_data, "1280x720", more: ["--window", "Gallery"]);
        visit.Do("wait Gallery/Card/Numbers\nclick Gallery/Card/Numbers\nstep 45");
        // By now the number has finished counting up, so its end value can be compared exactly.
        Assert.Equal("12480", visit.Read("Gallery", "Card/Pages/Numbers/Coins/Count"));
        visit.Do("click Gallery/Card/Pages/Numbers/Tabs/Kite\nstep 5");
        visit.Picture("gallery-numbers");

        const string Page = "Gallery/Card/Pages/InMotion";
        visit.Do($"click Gallery/Card/InMotion\nstep 40\nclick {Page}/Write/Own\ntype Good evening, everyone\nclick {Page}/Write/Send\nstep 60\nstep 60");
        // Defines Count as a global for the calls of Ask below. It counts active children only, so
        // hidden ones that remain in the list don't matter.
        visit.Run("""
            local page = CS.UIWindowManager.Instance:FindWindow("Gallery").Owner:Child("Card/Pages/InMotion")
            function Count(path)
              local count = 0
              for _, child in pairs(page:Child(path).Children) do
                count = count + (child.Active and 1 or 0)
              end
              return count
            end
            """);
        // How many comments are in flight depends on the moment, hence a range.
        Assert.InRange(int.Parse(visit.Ask("""Count("Comments/View")""")), 5, 30);
        Assert.Equal("5", visit.Ask("""Count("Hand")"""));
        // Touching a card only chooses it. It leaves the hand with the Play button, which takes
        // the count from 5 to 4.
        visit.Do($"click {Page}/Hand/PlayingCard\nstep 30");
        visit.Picture("gallery-motion");
        visit.Do($"click {Page}/Buttons/Play\nstep 5");
        Assert.Equal("4", visit.Ask("""Count("Hand")"""));
        visit.Leave();
    }

    [Fact]
    public void Effects_in_a_window_are_visible_also_when_it_opens_again_above_others()
    {
        using var visit = new Visit(_data, more: ["--window", "Gallery"]);
        // Card and Sparks are globals, since the scripts after the window has reopened still use
        // them.
        visit.Do("""
            wait Gallery/Card/Numbers
            script Card = CS.UIWindowManager.Instance:FindWindow("Gallery").Owner:Child("Card") Sparks = CS.SceneObject("Sparks") Sparks:SetParent(Card) Sparks.Layer = Card.Layer
            script Sparks.Transform.LocalScale = CS.Vector3(1, 1, 1) Sparks:Add(CS.DrawCallBreaker).depth = 10000 Sparks:Add(CS.EffectGenerator).m_EffectName = "Lanterns"
            step 60
            """);
        var order = visit.Ask("Card:GetAbove(CS.Panel).sortingOrder");
        Assert.True(AreSeen("sparks"));
        visit.Do("""
            script CS.UIWindowManager.Instance:RecycleWindow("Gallery")
            step 30
            script CS.UIWindowManager.Instance:AcquireWindow("Gallery")
            step 60
            """);
        // A different order proves that the window came back in another layer, so the effect had
        // to follow it there.
        Assert.NotEqual(order, visit.Ask("Card:GetAbove(CS.Panel).sortingOrder"));
        Assert.True(AreSeen("sparks-again"));
        visit.Leave();

        // Nothing else moves on this page.
        bool AreSeen(string picture)
        {
            // Takes three pictures: with the sparks, one step after they are switched off, and
            // five steps later. The last two must be equal, which shows that the page stands
            // still, so a difference from the first can only come from the sparks. They are
            // switched on again for the next call.
            visit.Picture(picture);
            visit.Do("script Sparks.Active = false\nstep 1");
            visit.Picture(picture + "-off");
            visit.Do("step 5");
            visit.Picture(picture + "-still");
            visit.Do("script Sparks.Active = true\nstep 60");
            Assert.Equal(Read("-off"), Read("-still"));
            return !Read("").SequenceEqual(Read("-off"));

            byte[] Read(string state) => File.ReadAllBytes(Path.Combine(AppContext.BaseDirectory, "pictures", $"{picture}{state}.png"));
        }
    }
}
