// A batch list of 2,000 items is saved and loaded again, beside a file of the same size that is written as safely and read.
#include <benchmarks/Program.h>
#include <platform/desktop/Documents.h>

namespace
{
    juce::File listFile()    { return juce::File::getSpecialLocation (juce::File::tempDirectory).getChildFile ("Bench.k3b"); }

    constexpr int numListed = 2000;

    struct ProgramWithList : RunningProgram
    {
        ProgramWithList()
        {
            listVolume();
            std::vector<int> chosen (numListed);
            std::iota (chosen.begin(), chosen.end(), 0);
            grid().selectItems (chosen);
            send (Event::addToBatch);
        }

        void save()
        {
            KvDataModel::getInstance()->setBatchListName (listFile().getFullPathName());
            send (Event::saveBatchList);
        }
    };

    void saveAndLoad (benchmark::State& state)
    {
        ProgramWithList program;
        auto path = listFile().getFullPathName();

        for (auto _ : state)
        {
            program.save();
            KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &path);

            if (KvBatchComponent::getPanel()->getBatchListCount() != numListed)
                state.SkipWithError ("the list isn't whole");
        }
    }

    void writeAndRead (benchmark::State& state)
    {
        if (! listFile().existsAsFile())    // this side may come first
            ProgramWithList().save();

        const auto size = (size_t) listFile().getSize();
        const auto file = listFile().getSiblingFile ("Bench.bytes");
        const juce::MemoryBlock bytes (size, true);

        for (auto _ : state)
        {
            juce::MemoryBlock read;
            desktop::replaceFile (file, { static_cast<const char*> (bytes.getData()), size });
            file.loadFileAsData (read);
        }
    }

    Case list { "G4", "save and load a list of 2,000 items", 3, saveAndLoad, writeAndRead };
    [[maybe_unused]] const auto& once = list.once();
}
