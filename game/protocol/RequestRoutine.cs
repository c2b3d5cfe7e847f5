using System.Collections;
using net;
using vosk;

namespace Velmira;

/// <summary>Requests for routines that go on once the server has answered.</summary>
public static class RequestRoutine
{
    /// <summary>The error dialog sends the request again until it succeeds.</summary>
    /// <param name="onSuccess">Gets the answer; not called when the player gave up.</param>
    /// <param name="canCancel">Closing the error dialog ends the wait instead.</param>
    public static IEnumerator Send<T>(Action<onComplete<T>> request, Action<T> onSuccess, bool canCancel = false) where T : ResponseBase
    {
        bool done = false;
        Send();
        while (!done)
            yield return null;

        void Send() => request((response, error) =>
        {
            if (error != 0)
            {
                WebApiErrorDialogCommand.Instance.SetResendAction(Send, canCancel ? () => done = true : null);
                return;
            }
            onSuccess(response);
            done = true;
        });
    }
}
