/*
 * Checks the text format for scene objects, from parsing to live objects and their clones. Build
 * parses a text, packs it into bytes and unpacks it again before making a template, so the tests
 * of valid texts cover the packed form as well. Instantiate then creates the objects, whose Probe
 * components hold one member of each kind to be filled. Probe.Created is shared by the tests and
 * records the callbacks, so the constructor empties it.
 */
using System.Numerics;
using Zvk.Engine.Templates;

namespace Zvk.Tests.Engine.Templates;

public class TemplateTests : EngineTest
{
    public enum Mood { Calm, Cross }

    /// <summary>
    /// Marked as owned, so a clone gets steps of its own instead of sharing these objects.
    /// </summary>
    [OwnedData]
    public sealed class Step
    {
        public float time;
        public SceneObject? target;
    }

    public sealed class Probe : Component
    {
        public static readonly List<string> Created = [];

        public string text = "";
        public int depth;
        public Mood mood;
        public Color color;
        public Vector3 size;
        public Probe? friend;
        public Transform? place;
        public List<int> numbers = [];
        public Step[] steps = [];
        /// <summary>
        /// State of the moment: a template can't set it, and a clone starts with its default.
        /// </summary>
        [Momentary] public int now;
        public bool Loud { get; set; }

        /// <summary>
        /// Writes down the friend's text too, which shows whether other components were already
        /// filled when the first callback ran.
        /// </summary>
        protected override void OnCreated() => Created.Add($"{Name} {text} {friend?.text}");
    }

    /// <summary>
    /// A raw string, so the \n in the lamp's text reaches the parser as two characters and is
    /// turned into a line break there. References are names or paths of objects, and a dot means
    /// the object itself. Title is a grandchild of Card and lies in an inactive Body, which matters
    /// for the callbacks.
    /// </summary>
    private const string Source = """
        # The card that all windows share
        Card
          at: 1 2 3
          turn: 0 180 0
          [Probe]
            text: "Lamp\n灯"
            mood: Cross
            color: #F2913D
            size: 1 -2.5 3
            friend: Body/Title
            Loud: yes
          Body
            active: no
            Title
              [Probe]
                text: at 12:30
                depth: 7
                friend: .
                place: Body
                numbers:
                  - 3
                  - 4
                steps:
                  - time: 0.5
                    target: Title
                  - time: 1
        """;

    /// <summary>
    /// Makes [Probe] known by name; without it the texts here would fail with "no component".
    /// </summary>
    static TemplateTests() => ComponentTypes.Add(typeof(Probe).Assembly);

    public TemplateTests() => Probe.Created.Clear();

    /// <summary>
    /// Without an include function, any "&lt;" in the text is a mistake, since no other template is
    /// found.
    /// </summary>
    private static Template Build(string source, Func<string, TemplateNode?>? include = null)
    {
        var node = TemplateText.Parse("card.txt", source, include ?? (_ => null));
        return new(TemplateNode.Unpack(node.Pack()), "card.txt", (_, _) => null);
    }

    [Fact]
    public void All_members_are_set_before_the_first_callback()
    {
        var card = Build(Source).Instantiate();
        var (top, title) = (card.Get<Probe>()!, card.Child("Body/Title")!.Get<Probe>()!);

        Assert.Equal("Card(Clone)", card.Name);
        // Only one callback: the Probe of Title waits, as its parent Body is inactive. The
        // friend's text is already there.
        Assert.Equal(["Card(Clone) Lamp\n灯 at 12:30"], Probe.Created);
        Assert.True(top.Loud && top.mood == Mood.Cross && top.size == new Vector3(1, -2.5f, 3));
        // A colour written with six digits is opaque.
        Assert.Equal("#F2913DFF", top.color.ToString());
        Assert.Equal(new Vector3(1, 2, 3), card.Transform.Position);
        Assert.Same(title, top.friend);
        Assert.Same(title, title.friend);
        // Body isn't a part of Title but its parent, so names are also looked up outside the
        // object.
        Assert.Same(card.Child("Body")!.Transform, title.place);
        Assert.Equal([3, 4], title.numbers);
        Assert.Same(title.Owner, title.steps[0].target);
    }

    [Fact]
    public void Instances_of_a_template_and_their_clones_share_no_lists_and_data()
    {
        var template = Build(Source);
        var (first, second) = (template.Instantiate(), template.Instantiate());
        var title = first.Child("Body/Title")!.Get<Probe>()!;
        title.numbers.Add(5);
        title.now = 9;
        // The order matters: the clone must have the 5 added before it, but not the time of 99 set
        // after it.
        var twin = first.Clone().Child("Body/Title")!.Get<Probe>()!;
        title.steps[0].time = 99;

        Assert.Equal([3, 4], second.Child("Body/Title")!.Get<Probe>()!.numbers);
        Assert.Equal([3, 4, 5], twin.numbers);
        Assert.Equal(0, twin.now);
        Assert.Equal(0.5f, twin.steps[0].time);
        // References to objects within the clone point to the clone's own parts, not to those of
        // the original.
        Assert.Same(twin.Owner, twin.steps[0].target);
        Assert.Same(twin, twin.friend);
        // An object can't be cloned into its own part.
        Assert.Throws<InvalidOperationException>(() => first.Clone(first.Child("Body")));
    }

    [Fact]
    public void A_template_can_begin_as_another_and_change_parts_of_it()
    {
        // Knows only the name "Card", and gives a freshly parsed copy of the text above.
        TemplateNode? Include(string path) => path == "Card" ? TemplateText.Parse("card.txt", Source, _ => null) : null;
        var window = Build("""
            Window
              Yes < Card
                [Probe]
                  text: Yes
                Body
                  active: yes
                  Title
                    [Probe]
                      depth: 8
            """, Include).Instantiate();

        var title = window.Child("Yes/Body/Title")!.Get<Probe>()!;
        Assert.Equal("Yes", window.Child("Yes")!.Get<Probe>()!.text);
        // Only what the window names is changed: depth goes from 7 to 8, while the text comes from
        // the card. Title is active because Body was switched on.
        Assert.Equal(("at 12:30", 8, true), (title.text, title.depth, title.Owner.ActiveInHierarchy));
    }

    /// <summary>
    /// The name Lamp fits both the object and its child, and the child wins.
    /// </summary>
    [Fact]
    public void A_name_means_a_part_of_the_object_before_the_object_itself()
    {
        var lamp = Build("Lamp\n  [Probe]\n    friend: Lamp\n  Lamp\n    [Probe]").Instantiate();

        Assert.Same(lamp.Child("Lamp")!.Get<Probe>(), lamp.Get<Probe>()!.friend);
    }

    [Fact]
    public void Objects_and_components_of_the_same_name_stay_apart()
    {
        // The first [Probe] here changes the first of the two in Night, and the second stays as it
        // was. The two stars are new and must not be merged into one because of their name.
        var sky = Build("""
            Sky < Night
              [Probe]
                depth: 1
              Star
                at: 1 0 0
              Star
                at: 2 0 0
            """, _ => TemplateText.Parse("night.txt", "Night\n  [Probe]\n  [Probe]\n    text: second", _ => null)).Instantiate();

        Assert.Equal([1, 2], sky.Children.Select(star => star.Transform.LocalPosition.X));
        Assert.Equal([(1, ""), (0, "second")], sky.Components.Cast<Probe>().Select(probe => (probe.depth, probe.text)));
    }

    /// <summary>
    /// Lines count from 1. Numbers for an enum, a comma in a fraction and an empty entry in a list
    /// are all refused rather than read as some value.
    /// </summary>
    [Theory]
    [InlineData("A\n  [Nobody]", 2, "no component Nobody")]
    [InlineData("A\n  [Probe]\n    txt: 1", 3, "no \"txt\"")]
    [InlineData("A\n  [Probe]\n    now: 1", 3, "no \"now\"")]
    [InlineData("A\n  [Probe]\n    depth: deep", 3, "no whole number")]
    [InlineData("A\n  [Probe]\n    depth: none", 3, "no whole number")]
    [InlineData("A\n  [Camera]\n    Depth: 0,5", 3, "no number such as 0.5")]
    [InlineData("A\n  [Probe]\n    mood: 7", 3, "no Mood")]
    [InlineData("A\n  [Probe]\n    mood: -1", 3, "no Mood")]
    [InlineData("A\n  [Probe]\n    numbers:\n      -", 4, "no whole number")]
    [InlineData("A\n  [Probe]\n    friend: B", 3, "reached by \"B\"")]
    [InlineData("A\n  [Camera]\n    Background: red", 3, "no colour such as #")]
    [InlineData("A\n  layer: Cellar", 2, "no layer")]
    [InlineData("A\n   B", 2, "two spaces")]
    [InlineData("A\nB", 2, "one object")]
    [InlineData("A\n  B < Nothing", 2, "no template \"Nothing\"")]
    public void A_mistake_is_reported_with_its_file_and_line(string source, int line, string message)
    {
        var error = Assert.Throws<TemplateException>(() => Build(source));
        Assert.StartsWith($"card.txt:{line}:", error.Message);
        Assert.Contains(message, error.Message);
    }

    [Fact]
    public void A_damaged_template_is_refused_without_a_crash()
    {
        var packed = TemplateText.Parse("card.txt", Source, _ => null).Pack();
        // A fixed seed gives the same damage in each run, so a failure can be repeated.
        var random = new Random(7);
        for (var i = 0; i < 20000; i++)
        {
            // Cuts the data at a random length, always short of the whole, and copies it so that
            // the packed bytes stay intact for the next round.
            var bytes = packed.AsSpan(0, random.Next(packed.Length)).ToArray();
            // The check for length is needed because a cut at 0 leaves no byte to overwrite.
            for (var j = 0; j < 3 && bytes.Length > 0; j++)
                bytes[random.Next(bytes.Length)] = (byte)random.Next(256);
            try
            {
                TemplateNode.Unpack(bytes);
            }
            catch (Exception error) when (error is InvalidDataException or EndOfStreamException or FormatException or IOException)
            {
            }
        }
    }
}
