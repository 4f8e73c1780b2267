#include <korvane3/frame/ProgramStep.h>
#include <platform/desktop/Folders.h>
#include <widgetry/skin/SkinImage.h>

namespace
{
    // Reads the skin's pictures while the user looks at the new window, so that no panel waits for its own when it is first opened.
    struct SkinPictures : juce::Thread
    {
        SkinPictures() : Thread ("Skin pictures")    { startThread (Priority::low); }
        ~SkinPictures() override                     { stopThread (-1); }

        void run() override
        {
            const auto shipped = desktop::Folders::resources (desktop::Program::korvane).getChildFile ("Shared/Skins/default/Resource");

            for (auto& entry : juce::RangedDirectoryIterator (shipped, true))
            {
                if (threadShouldExit())
                    return;

                skinImage (entry.getFile().getFileName(), entry.getFile().getParentDirectory().getFileName());
            }
        }
    };

    std::unique_ptr<SkinPictures> reading;
}

static const ProgramStep starting { ProgramStep::windowShown, [] { reading = std::make_unique<SkinPictures>(); } };
static const ProgramStep ending { ProgramStep::stopWork, [] { reading.reset(); } };
