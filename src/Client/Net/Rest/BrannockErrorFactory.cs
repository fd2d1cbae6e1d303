namespace Zvk.Client.Net.Rest;

public static class BrannockErrorFactory
{
    public static BrannockError Create(int status, string? response, string? tag, string? uri) => status switch
    {
        400 => new BadRequestError(status, response, tag, uri),
        401 => new UnauthorizedError(status, response, tag, uri),
        403 => new ForbiddenError(status, response, tag, uri),
        404 => new NotFoundError(status, response, tag, uri),
        BrannockError.NoReply => new ServerNotAvailableError(tag, uri),
        BrannockError.WrongFormat => new WrongResponseFormatError(response, tag, uri),
        _ => new BrannockError(status, response, tag, uri),
    };
}
