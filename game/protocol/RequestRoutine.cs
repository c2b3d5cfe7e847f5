using System.Collections;
using net;
using vosk;

namespace Velmira;

/// <summary>Lets a routine send a request and wait for the response.</summary>
public static class RequestRoutine
{
    /// <summary>Sends a request and waits for the response. After an error, the player can retry.</summary>
    /// <param name="onSuccess">Called with the response. Not called if the player cancels.</param>
    /// <param name="canCancel">Whether closing the error dialog cancels the request instead of retrying it.</param>
    public static IEnumerator Send<T>(Action<onComplete<T>> request, Action<T> onSuccess, bool canCancel = false) where T : ResponseBase
    {
        bool done = false;
        SendRequest();
        while (!done)
            yield return null;

        void SendRequest() => request((response, error) =>
        {
            if (error != 0)
            {
                Action? cancel = canCancel ? () => done = true : null;
                WebApiErrorDialogCommand.Instance.SetResendAction(SendRequest, cancel);
                return;
            }

            onSuccess(response);
            done = true;
        });
    }
}
