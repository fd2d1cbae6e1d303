/*
 * Sorts monsters into three groups with fixed numbers; Normal is the default.
 */
namespace Zvk.Client.Stage.Places;

public enum MonsterIdentity
{
    Normal = 0,
    Boss = 1,
    NoHp = 2,
}
