namespace Velmira;

/// <summary>Forwards events from an animation clip to callbacks.</summary>
public class AnimEvent : Component
{
    Action? m_func;
    Action<int>? m_func_int;
    Action<float>? m_func_float;
    Action<string>? m_func_str;

    public void SetFunc(Action? func) => m_func = func;

    public void SetFuncInt(Action<int>? func) => m_func_int = func;

    public void SetFuncFloat(Action<float>? func) => m_func_float = func;

    public void SetFuncString(Action<string>? func) => m_func_str = func;

    public void EventFunc() => m_func?.Invoke();

    public void EventFuncInt(int value) => m_func_int?.Invoke(value);

    public void EventFuncFloat(float value) => m_func_float?.Invoke(value);

    public void EventFuncString(string value) => m_func_str?.Invoke(value);
}
