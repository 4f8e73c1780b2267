// Throws damaged files at a reader; ./fuzz starts it.
//
//     fuzz --list
//     fuzz --check                              every reader takes its samples: the tests run this
//     fuzz READER CORPUS [options of libFuzzer]      in a build with the sanitizers
//     fuzz READER CORPUS [SECONDS]              in any other: quick, but blind
//     fuzz READER FILE                          reads what the fuzzer has found
//     fuzz READER --growth                      long documents: how the reader's work grows with them
#include <fuzz/Growth.h>
#include <fuzz/Inputs.h>
#include <fuzz/Items.h>
#include <fuzz/OwnFolders.h>
#include <korvane3/catalog/DemoVolumes.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/shell/KorvaneApp.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/Programs.h>
#include <testkit/HomeOfTests.h>
#include <csignal>
#include <iostream>

using juce::File;

extern "C"
{
    __attribute__ ((weak)) int LLVMFuzzerRunDriver (int* argc, char*** argv, int (*) (const uint8_t*, size_t));
    __attribute__ ((weak)) size_t LLVMFuzzerMutate (uint8_t* data, size_t size, size_t maxSize);
    size_t LLVMFuzzerCustomMutator (uint8_t* data, size_t size, size_t maxSize, unsigned seed);
}

static const Reader* chosen = nullptr;

static Bytes changeBytes (Bytes bytes)
{
    const auto size = bytes.size();

    if (LLVMFuzzerMutate == nullptr)
    {
        for (int changes = 1 + std::rand() % 3; --changes >= 0 && size > 0;)
            bytes[(size_t) std::rand() % size] = (char) std::rand();

        return bytes;
    }

    bytes.resize (size + 64);
    bytes.resize (LLVMFuzzerMutate (reinterpret_cast<uint8_t*> (bytes.data()), size, bytes.size()));
    return bytes;
}

size_t LLVMFuzzerCustomMutator (uint8_t* data, size_t size, size_t maxSize, unsigned seed)
{
    if (chosen->change == nullptr)
        return LLVMFuzzerMutate (data, size, maxSize);

    const auto changed = chosen->change ({ data, data + size }, seed, changeBytes);
    return changed.copy (reinterpret_cast<char*> (data), maxSize);
}

// The program with nobody before it: its messages are closed, and its log says each assertion once.
struct UnattendedProgram : juce::Timer, juce::Logger
{
    UnattendedProgram()
    {
        for (const auto& disc : getDemoDiscs().findChildFiles (File::findDirectories, false))
            disc.createSymbolicLink (desktop::Folders::volumeRoots()[0].getChildFile (disc.getFileName()), true);

        KvFacadeFactory::setLines (ProductLine::all());
        desktop::SingleInstance::claim (desktop::Program::korvane, {});
        app.initialise ({});
        juce::MessageManager::getInstance()->runDispatchLoopUntil (100);
        setCurrentLogger (this);
        startTimer (1);
        makeDemoItems();
    }

    ~UnattendedProgram() override
    {
        releaseDemoItems();
        setCurrentLogger (nullptr);
        app.shutdown();
    }

    void timerCallback() override    { juce::ModalComponentManager::getInstance()->cancelAllModalComponents(); }

    void logMessage (const juce::String& message) override
    {
        if (const std::lock_guard guard (lock); message.startsWith ("JUCE Assertion") && assertions.insert (message).second)
            std::cerr << message << std::endl;
    }

    std::mutex lock;
    std::set<juce::String> assertions;
    KorvaneApp app;
};

static File emptyFolder()
{
    const auto folder = File::getSpecialLocation (File::tempDirectory).getChildFile ("input");
    folder.deleteRecursively();
    folder.createDirectory();
    return folder;
}

// A fuzzer whose samples are refused at the door finds nothing.
static int checkSamples()
{
    int failures = 0;

    for (const auto& reader : getReaders())
    {
        const auto samples = reader.samples (emptyFolder());
        const auto taken = std::count_if (samples.begin(), samples.end(),
                                          [&] (auto& sample) { return reader.read (sample, emptyFolder()); });
        std::cout << reader.name << " takes " << taken << " of " << samples.size() << " samples" << std::endl;
        failures += taken == 0;
    }

    return failures;
}

// Without the sanitizers nobody tells which inputs lead to new code: the samples are changed at random. What was read last is in the
// corpus.
static int fuzzBlindly (const Reader& reader, const File& corpus, int seconds)
{
    const auto samples = reader.samples (emptyFolder());
    const auto end = juce::Time::getCurrentTime() + juce::RelativeTime::seconds (seconds);
    int number = 0, taken = 0;
    std::srand ((unsigned) end.toMilliseconds());

    for (; juce::Time::getCurrentTime() < end; ++number)
    {
        auto input = samples[(size_t) std::rand() % samples.size()];

        for (int changes = 1 + std::rand() % 3; --changes >= 0;)
            input = reader.change != nullptr ? reader.change (input, (unsigned) std::rand(), changeBytes) : changeBytes (input);

        asFile (input, corpus.getChildFile ("last"));
        taken += reader.read (input, emptyFolder());
    }

    std::cout << reader.name << ": read " << number << " inputs and took " << taken << std::endl;
    return 0;
}

static int fuzz (const Reader& reader, int argc, char** argv)
{
    if (std::string_view (argv[1]) == "--growth")
    {
        measureGrowth (reader, emptyFolder());
        return 0;
    }

    static const auto read = reader.read;
    chosen = &reader;
    const auto corpus = File::getCurrentWorkingDirectory().getChildFile (juce::String::fromUTF8 (argv[1]));

    if (corpus.existsAsFile())
    {
        std::cout << (read (bytesOf (corpus), emptyFolder()) ? "taken" : "refused") << std::endl;
        return 0;
    }

    if (LLVMFuzzerRunDriver == nullptr)
        return fuzzBlindly (reader, corpus, argc > 2 ? std::atoi (argv[2]) : 60);

    for (int i = 0; const auto& sample : reader.samples (emptyFolder()))
        asFile (sample, corpus.getChildFile ("sample-" + juce::String (++i)));

    for (const int end : { SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT })
        std::signal (end, SIG_DFL);    // the program's own reports of crashes would keep the fuzzer from storing the input

    std::atexit ([] { std::_Exit (0); });    // the fuzzer ends by exit(), in the middle of the running program
    return LLVMFuzzerRunDriver (&argc, &argv,
                                [] (const uint8_t* data, size_t size) { read ({ data, data + size }, emptyFolder()); return 0; });
}

int main (int argc, char** argv)
{
    const std::string_view wanted (argc > 1 ? argv[1] : "--list");
    const auto reader = std::find_if (getReaders().begin(), getReaders().end(), [&] (auto& known) { return known.name == wanted; });

    if (wanted != "--check" && (reader == getReaders().end() || argc < 3))
    {
        for (const auto& known : getReaders())
            std::cout << known.name << "\n";

        return wanted == "--list" ? 0 : 2;
    }

    if (! test::hasHome())
        return 2;

    if (wanted != "--check" && ! writeOnlyBelow ({ File (std::getenv ("KORVANE_ROOT")),
                                                   File::getCurrentWorkingDirectory().getChildFile (argv[2]).getParentDirectory() }))
    {
        std::cerr << "This system can't keep the program to its own folders (Landlock): it could delete yours." << std::endl;
        return 2;
    }

    desktop::Folders::initialise();
    juce::JUCEApplicationBase::createInstance = []() -> juce::JUCEApplicationBase* { return nullptr; };
    const juce::ScopedJuceInitialiser_GUI toolkit;
    const UnattendedProgram program;

    if (wanted == "--check")
        return checkSamples();

    argv[1] = argv[0];
    return fuzz (*reader, argc - 1, argv + 1);
}
