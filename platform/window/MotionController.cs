using System.Numerics;

namespace Platform;

/// <summary>Reads the first connected controller that has a motion sensor.</summary>
static unsafe class MotionController
{
    const float EarthGravity = 9.80665f;

    const int FramesBetweenSearches = 60;

    static nint controller;
    static int nextSearchFrame;

    /// <summary>Returns the acceleration including gravity, in g, or null if there is no controller.</summary>
    internal static Vector3? Read()
    {
        UpdateController();
        if (controller == 0)
            return null;

        float* force = stackalloc float[3];
        bool hasFailed = Sdl.ReadControllerSensor(controller, Sdl.Accelerometer, force, count: 3) != 0;
        return hasFailed ? null : new Vector3(force[0], force[1], force[2]) / EarthGravity;
    }

    /// <summary>Closes the controller if it has been disconnected. Periodically looks for another one.</summary>
    static void UpdateController()
    {
        if (controller != 0 && Sdl.IsControllerAttached(controller) == 0)
        {
            Sdl.CloseController(controller);
            controller = 0;
        }

        if (controller == 0 && Clock.Frame >= nextSearchFrame)
        {
            nextSearchFrame = Clock.Frame + FramesBetweenSearches;
            controller = OpenFirstWithSensor();
        }
    }

    static nint OpenFirstWithSensor()
    {
        for (int i = 0; i < Sdl.CountJoysticks(); i++)
        {
            if (Sdl.IsController(i) == 0)
                continue;

            nint found = Sdl.OpenController(i);
            if (found == 0)
                continue;

            bool hasSensor = Sdl.EnableControllerSensor(found, Sdl.Accelerometer, on: 1) == 0;
            if (hasSensor)
                return found;
            Sdl.CloseController(found);
        }

        return 0;
    }
}
