namespace Zvk.Client.Net.Http;

public enum RequestState
{
    Pending,
    Waiting,
    Reading,
    Done,
}
