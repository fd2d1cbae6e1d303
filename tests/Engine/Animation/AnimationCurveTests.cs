/*
 * Checks how curves are read from text, what they yield between, at and beyond their keys, and
 * which texts are refused.
 */
using Zvk.Engine.Animation;

namespace Zvk.Tests.Engine.Animation;

public class AnimationCurveTests
{
    /// <summary>
    /// Keys without slopes ease in and out: 3 * 0.01 - 2 * 0.001 = 0.028 at 0.1. Bare values are
    /// spread evenly from 0 to 1 and joined by straight lines, so 0.9 gives 3 - 0.8 = 2.2.
    /// </summary>
    [Theory]
    [InlineData("0 0 1 1, 1 1 1 1", 0.3f, 0.3f)]
    [InlineData("0 0, 1 1", 0.5f, 0.5f)]
    [InlineData("0 0, 1 1", 0.1f, 0.028f)]
    [InlineData("1, 3, 2", 0.25f, 2f)]
    [InlineData("1, 3, 2", 0.5f, 3f)]
    [InlineData("1, 3, 2", 0.9f, 2.2f)]
    [InlineData("0 2, 1 4, 3 0", -1f, 2f)]
    [InlineData("0 2, 1 4, 3 0", 1f, 4f)]
    [InlineData("0 2, 1 4, 3 0", 2f, 2f)]
    [InlineData("0 2, 1 4, 3 0", 9f, 0f)]
    public void A_curve_goes_smoothly_through_its_keys(string text, float time, float value)
    {
        Assert.True(AnimationCurve.TryParse(text, out var curve));
        Assert.Equal(value, curve!.Evaluate(time), 0.0001f);
    }

    [Theory]
    [InlineData("")]
    [InlineData("0")]
    [InlineData("0 a, 1 1")]
    [InlineData("0 a 0, 1 1")]
    [InlineData("0, 1 1")]
    [InlineData("1 0, 0 1")]
    public void A_text_that_is_no_curve_is_refused(string text) => Assert.False(AnimationCurve.TryParse(text, out _));
}
