#include <platform/InstallationSettings.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Programs.h>
#include <platform/desktop/Signature.h>
#include <platform/desktop/SignedList.h>
#include <platform/desktop/Signing.h>

namespace desktop
{
    using juce::File;
    using juce::String;
    using juce::XmlElement;

    // An old list is signed just as well. What was read last is kept for each kind, with the key that it was signed with.
    static bool isOlderThanKnown (const String& kind, juce::int64 time)
    {
        const auto note = Folders::settings().getChildFile ("Lists").getChildFile (kind);
        const auto maker = installation::signingIdentity() + " ", known = note.loadFileAsString();
        const bool isSameMaker = known.startsWith (maker);
        const auto lastTime = isSameMaker ? known.substring (maker.length()).getLargeIntValue() : 0;

        // A clock that was ahead when the maker signed doesn't keep out all that he signs until then.
        if (const auto noted = juce::jmin (time, juce::Time::currentTimeMillis()); noted > lastTime || ! isSameMaker)
        {
            note.getParentDirectory().createDirectory();
            replaceFile (note, (maker + String (noted)).toStdString());
        }

        return time < lastTime;
    }

    std::unique_ptr<XmlElement> SignedList::read (const String& text, const String& kind)
    {
        juce::MemoryInputStream in (text.toRawUTF8(), text.getNumBytesAsUTF8(), false);
        auto list = isAuthentic (in) ? juce::parseXML (text) : nullptr;

        try
        {
            if (list == nullptr || list->getStringAttribute (kindMark, kind) != kind
                 || isOlderThanKnown (kind, list->getStringAttribute (timeMark).getLargeIntValue()))
                return nullptr;
        }
        catch (const Error& error)    // it can't be noted, and counts all the same
        {
            juce::Logger::writeToLog (String::fromUTF8 (error.what()));
        }

        return list;
    }

    std::unique_ptr<XmlElement> SignedList::read (const File& file, const String& kind)    { return read (file.loadFileAsString(), kind); }

    //---- The maker's side

    static void mark (XmlElement& element, const File& file)
    {
        if (file.existsAsFile())
        {
            element.setAttribute (SignedList::sizeMark, String (file.getSize()));
            element.setAttribute (SignedList::digestMark, digestOf (file));
        }
        else if (! element.hasAttribute (SignedList::digestMark))
        {
            throw Error ("Can't read " + file.getFullPathName().toStdString() + ", which the list names.");
        }
    }

    static String attribute (const XmlElement& element, const char* name)
    {
        for (int i = 0; i < element.getNumAttributes(); ++i)
            if (element.getAttributeName (i).equalsIgnoreCase (name))
                return element.getAttributeValue (i);

        return {};
    }

    // One that was packed again keeps its comment, the earlier signature, and all users would refuse it.
    static void checkArchive (const File& file, const SigningKey& key)
    {
        if (file.hasFileExtension ("zip") && ! key.hasSigned (file))
            throw Error (file.getFullPathName().toStdString() + " isn't signed, or was changed since. Remove it, pack it anew and "
                                                                "sign it, then the list.");
    }

    // The programs know the main one by its number, and its archive by its name. They expect the size that the list gives.
    static void markBundles (XmlElement& list, const File& folder, const SigningKey& key)
    {
        const auto archive = folder.getChildFile (Programs::bundle (Program::korvane)).withFileExtension ("zip");
        auto* bundle = list.getChildByAttribute ("number", "2");

        if (bundle == nullptr || (bundle->hasAttribute (SignedList::sizeMark) && ! archive.existsAsFile()))
            return;

        checkArchive (archive, key);
        bundle->setAttribute (SignedList::sizeMark, String (archive.getSize()));
    }

    static void markDownloads (XmlElement& list, const File& folder, const SigningKey& key)
    {
        for (auto* item : list.getChildIterator())
        {
            if (attribute (*item, "operation").getIntValue() == 9)
            {
                const auto name = attribute (*item, "name");

                if (attribute (*item, "destLocation").isEmpty())    // it would go into the users' installations
                    throw Error ("The list doesn't say where " + name.toStdString() + " is to go (destLocation).");

                const File file (folder.getFullPathName() + "/" + attribute (*item, "fromFolder") + "/" + name);

                if (file.existsAsFile())
                    checkArchive (file, key);

                mark (*item, file);
            }

            markDownloads (*item, folder, key);
        }
    }

    // Folders' names can have blanks, as elements can't. Older programs take the first attribute for a number of files.
    static void markThumbnails (XmlElement& list, const File& folder)
    {
        list.deleteAllChildElementsWithTagName (SignedList::packTag);

        for (auto& pack : folder.findChildFiles (File::findFiles, true, "*.tpk"))
        {
            auto* element = list.createNewChildElement (SignedList::packTag);
            element->setAttribute ("count", 0);
            element->setAttribute ("folder", pack.getParentDirectory().getFileName());
            element->setAttribute ("name", pack.getFileName());
            mark (*element, pack);
        }
    }

    void SigningKey::signList (const File& file, const String& kind) const
    {
        const auto list = juce::parseXML (file);

        if (list == nullptr)
            throw Error (file.getFullPathName().toStdString() + " is no list.");

        if (kind == SignedList::thumbnails)
            markThumbnails (*list, file.getParentDirectory());
        else if (kind == SignedList::bundles)
            markBundles (*list, file.getParentDirectory(), *this);
        else
            markDownloads (*list, file.getParentDirectory(), *this);

        const auto time = juce::jmax (juce::Time::currentTimeMillis(), list->getStringAttribute (SignedList::timeMark).getLargeIntValue());
        list->setAttribute (SignedList::kindMark, kind);
        list->setAttribute (SignedList::timeMark, String (time));
        replaceFile (file, list->toString().toStdString());
        sign (file);
    }
}
