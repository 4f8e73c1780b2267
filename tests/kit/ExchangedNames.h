// A colleague who gives two files or folders each other's names, again and again: whoever looks at a name first, and uses it then, gets the
// wrong one some time.
#pragma once

#include <toolkit/toolkit.h>
#include <fcntl.h>
#include <thread>

namespace test
{
    class ExchangedNames
    {
    public:
        ExchangedNames (const juce::File& one, const juce::File& other)
            : colleague ([a = one.getFullPathName().toStdString(), b = other.getFullPathName().toStdString()] (const std::stop_token& end)
              {
                  while (! end.stop_requested())
                      renameat2 (AT_FDCWD, a.c_str(), AT_FDCWD, b.c_str(), RENAME_EXCHANGE);
              })
        {
        }

        void end()    { colleague = {}; }    // before its time

    private:
        std::jthread colleague;
    };
}
