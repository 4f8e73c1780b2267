// The folder that holds all five programs is never changed file by file: a failure would leave libraries of two versions, and no
// program would start. Its next state is made in a work folder beside it, and the two change places in one step. Any thread.
#pragma once

#include <platform/Error.h>
#include <platform/MadeFiles.h>

namespace desktop
{
    struct Installation
    {
        // False for a build folder, which follows its sources, and where the user may not write, or a colleague keeps things for himself.
        static bool canBeReplaced();
        static juce::File findObstacle();                         // what keeps it from being replaced; no file: nothing

        static juce::File patchRecord();                          // only a folder that was installed has one
        static juce::String version();                            // "3.89 Build 172_a"; empty when it can't be read
        static juce::String versionIn (const juce::File& folder); // of the main program in another state of the installation
        static juce::int64 size();

        // Whether all programs of another state begin to run: one that was built for other processors would end at each start. Each
        // program asks the second at once, and ends if it is so; later versions have to, too.
        static bool canStartIn (const juce::File& folder);
        static bool isTrialOfStart (int numArguments, const char* const* arguments);

        static bool isOfUser (const juce::File& folder, const juce::File&);    // what lies in a state of it: neither delivered nor brought
        static juce::int64 identity();                            // changes with an exchange, and only then

        // What the next start tells the user: the paths in it that his files have since others came by their names.
        static constexpr const char* renamedFiles = "renamed by update";
    };

    class NextInstallation
    {
    public:
        enum Start { asCopy, empty };

        // Throws Error, also when it is told to stop. The user can keep gigabytes in the installation.
        explicit NextInstallation (Start, const std::function<bool()>& goesOn = [] { return true; });
        JUCE_DECLARE_NON_COPYABLE (NextInstallation)

    private:
        WorkFolder work;                                          // goes with what isn't the installation in the end

    public:
        const juce::File folder;
        juce::int64 identity() const;                             // that the installation has after the exchange

        // Throws Error, and then nothing has changed. A folder without the main program is refused. What the user has put into the
        // installation stays there, and so do his settings in it.
        void exchange();

        // What the user saved in an installation just before another took its place, and a crash or a loss of power then ended the program,
        // lies only in the work folder of that. False: some of it can't be moved yet, and the folder has to stay. Others are left alone.
        static bool completeExchange (const juce::File& workFolder);

    private:
        // When its contents were written, as anybody can set it, and when anything of it changed. In nanoseconds
        using State = std::pair<juce::int64, juce::int64>;
        using Files = std::map<juce::String, State>;              // by their paths in the installation
        static Files filesIn (const juce::File& folder);
        static juce::StringArray checkUnchanged (const Files& earlier, const Files& now);
        juce::StringArray keepWhatIsTheUsers (const Files& now) const;    // what of it has another name from now on

        enum When { atOnce, atNextStart };
        static bool bringWhatCameLate (const juce::File& replaced, const juce::File& installed, const Files& seen, When);

        const Start start;
        const Files before;                                       // in the installation, when this was begun,
        Files copied;                                             // and in its copy then
    };

    // Like `copy`, but links inside a folder are left out. Those of an installation lead to the system's libraries: a copy of them
    // would be large and go stale. An exchange keeps the links that the installation has.
    void copyWithoutLinks (const juce::File& source, const juce::File& dest, const std::function<bool()>& goesOn = [] { return true; });
}
