// Signs update lists, archives and packages, for whoever publishes them.
//   signfile new KEY             makes a secret key in that file, and prints the "signingIdentity" for Installation.xml
//   signfile sign KEY FILE...    appends the signature to each archive
//   signfile list KEY KIND LIST  the same for a list of updates. The archives that it names lie beside it, signed: it gets their digests

#include <platform/desktop/Documents.h>
#include <platform/desktop/SignedList.h>
#include <platform/desktop/Signing.h>
#include <iostream>
#include <sys/stat.h>

int main (int argc, char** argv)
{
    const auto file = [&] (int i) { return juce::File::getCurrentWorkingDirectory().getChildFile (juce::String::fromUTF8 (argv[i])); };
    const std::string command = argc > 2 ? argv[1] : "";

    try
    {
        if (command == "new" && argc == 3)
        {
            if (file (2).exists())
                throw desktop::Error ("That file exists; a key is never replaced.");

            const auto key = desktop::SigningKey::makeNew();
            umask (0077);
            desktop::replaceFile (file (2), key.secret.toStdString());
            chmod (file (2).getFullPathName().toRawUTF8(), 0600);
            std::cout << key.identity() << std::endl;
            return 0;
        }

        if (command == "sign" && argc > 3)
        {
            const desktop::SigningKey key { file (2).loadFileAsString().trim() };

            for (int i = 3; i < argc; ++i)
                key.sign (file (i));

            return 0;
        }

        const auto& kinds = desktop::SignedList::kinds;

        if (command == "list" && argc == 5 && std::find (kinds.begin(), kinds.end(), std::string_view (argv[3])) != kinds.end())
            return desktop::SigningKey { file (2).loadFileAsString().trim() }.signList (file (4), argv[3]), 0;

        std::cerr << "Usage: signfile new KEY | signfile sign KEY ARCHIVE... | signfile list KEY KIND LIST\n"
                     "KIND is one of";

        for (auto* kind : kinds)
            std::cerr << " " << kind;

        std::cerr << std::endl;
    }
    catch (const desktop::Error& error)
    {
        std::cerr << error.what() << std::endl;
    }

    return 1;
}
