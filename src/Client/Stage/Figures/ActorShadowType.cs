namespace Zvk.Client.Stage.Figures;

/// <summary>Which shadow the actors of a stage have. Stage files hold the numbers.</summary>
public enum ActorShadowType
{
    AST_None = 0,
    AST_Shadow = 1,
    AST_Reflect = 2,
    AST_Black = 3,
}
