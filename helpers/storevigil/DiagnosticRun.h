// One diagnostic run. It works on a copy; the catalog changes only in the last step, as a whole, and while the main program doesn't run.
#pragma once

#include <storevigil/CatalogIntegrity.h>
#include <kit/database/SqlDbConnection.h>

class storevigil
{
public:
    void run();

    // As text, where the user wants it. False: it isn't saved, and he knows.
    static bool saveCorruptedProductDetailsToFile (const std::vector<diagnostics::VolumeInfo>&);

private:
    // Both tell the user why, when they answer false and he hasn't cancelled.
    bool scanFreshCopy();    // true when there is something to repair
    bool repairCopy();

    // What others write to the catalog, or put in its place, shows here.
    struct State
    {
        juce::uint64 file = 0;
        juce::String version;    // as this connection counts it; empty when it can't be read
        bool operator== (const State&) const = default;
    };

    State getState() const;

    const juce::TemporaryFile copy { ".db" };
    std::unique_ptr<SqlDbConnection> catalog;
    State copied;
    diagnostics::Findings found;
};
