// What a large render or list leaves behind goes back to the system once the program has calmed down.
#include <korvane3/frame/ProgramStep.h>
#include <toolkit/ObjectMemory.h>

namespace
{
    class IdleMemory : juce::Timer
    {
    public:
        IdleMemory()                     { startTimer (15000); }

    private:
        void timerCallback() override
        {
            constexpr size_t worthwhile = 256 << 20, calm = 4 << 20;
            const auto now = getMemoryInUse(), before = std::exchange (last, now);

            if (now > before + calm || now < kept + worthwhile)
                return;

            giveBackUnusedMemory();
            last = kept = getMemoryInUse();
        }

        size_t last = 0, kept = getMemoryInUse();
    };

    std::unique_ptr<IdleMemory> idleMemory;
    const ProgramStep starting { ProgramStep::windowShown, [] { idleMemory = std::make_unique<IdleMemory>(); } };
    const ProgramStep stopping { ProgramStep::stopWork, [] { idleMemory.reset(); } };
}
