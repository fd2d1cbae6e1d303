using System.Collections;
using Zvk.Client.Content;
using Zvk.Client.Core.Events;
using Zvk.Client.Net.Http;
using Zvk.Client.Net.Rest;
using Zvk.Client.Ui.Pages;

namespace Zvk.Client.Scene;

/// <summary>
/// The scene in which players sign in. The window "Login" does the work; the scene shows the pages of the account server.
/// </summary>
public sealed class SceneLogin : SceneBase<SceneLogin>
{
    /// <summary>A page has created an account. The argument holds the parameters of the page's message.</summary>
    internal static readonly NamedEvent<Dictionary<string, string>> SignupSuccess = new("OnSignupSuccess");

    public RemoteFetcher m_fetcher = null!;

    public override IEnumerator Init()
    {
        OpenBrowserImpl();
        FetchUserAgreement();
        yield return LoadMainWindowAsync("Login");
        yield return null;
    }

    public void OnOpenRegisterPage() => OpenAccountPage("signup");

    public void OnOpenResetPasswordPage() => OpenAccountPage("reset-password");

    protected override void OnReceivePageMessage(WebView view, string message)
    {
        var parameters = new Dictionary<string, string>();
        WebView.GetCallbackParamDict(message, parameters);
        switch (CommandOf(message))
        {
            case "hide":
                CloseBrowserImpl();
                break;
            case "signup-success":
                CloseBrowserImpl();
                SignupSuccess.Broadcast(parameters);
                break;
        }
    }

    private void FetchUserAgreement()
    {
        if (ConfigDataManager.Instance?.CurrentDynamicConfig is { } config)
            m_fetcher.StartFetch(config.UserAgreementUrls, fetcher => SetDataAs("UserAgreement", fetcher.Text), null);
    }

    private void OpenAccountPage(string page) =>
        OpenUrlImpl($"{BrannockManager.Instance!.AccountWebServerUrl.TrimEnd('/')}/{page}?source={nameof(SceneLogin)}", 0);
}
