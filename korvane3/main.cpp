#include <korvane3/shell/KorvaneApp.h>
#include <platform/Folders.h>
#include <platform/System.h>
#include <iostream>

int main (int argc, char** argv)
{
    desktop::Folders::initialise();

    if (! desktop::hasDisplay())
    {
        std::cerr << "Korvane 3 needs a display: start it in a desktop session, or under xvfb-run." << std::endl;
        return 1;
    }

    juce::JUCEApplicationBase::createInstance = []() -> juce::JUCEApplicationBase* { return new KorvaneApp(); };
    return juce::JUCEApplicationBase::main (argc, (const char**) argv);
}
