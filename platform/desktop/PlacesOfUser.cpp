#include <platform/desktop/PlacesOfUser.h>
#include <platform/desktop/Folders.h>

namespace desktop
{
    using juce::File;
    using juce::String;

    static constexpr const char *homeName = "home", *documentsName = "documents";

    PlacesOfUser PlacesOfUser::now()
    {
        return { File::getSpecialLocation (File::userHomeDirectory).getFullPathName(), Folders::documentsAsSet().getFullPathName() };
    }

    void PlacesOfUser::noteHomeIn (juce::XmlElement& document, const String& home)    { document.setAttribute (homeName, home); }
    bool PlacesOfUser::areNotedIn (const juce::XmlElement& document)                  { return document.hasAttribute (homeName); }
    String PlacesOfUser::homeIn (const juce::XmlElement& document)                    { return document.getStringAttribute (homeName); }

    void PlacesOfUser::noteAllIn (juce::XmlElement& document)
    {
        noteHomeIn (document);
        document.setAttribute (documentsName, now().documents);
    }

    static bool isIn (const String& path, const String& folder)
    {
        return File::isAbsolutePath (folder) && folder != "/" && (path == folder || path.startsWith (folder + "/"));
    }

    String PlacesOfUser::follow (const String& path) const
    {
        const auto present = now();
        const auto from = [&] (const String& before, const String& after) { return after + path.substring (before.length()); };

        // He can have given them another folder, and have left there what he had chosen by itself. While their drive is away nobody knows.
        if (documents != present.documents && isIn (path, documents))
            if (const auto moved = from (documents, present.documents); File (moved).isDirectory() || Folders::areDocumentsAway())
                return moved;

        return home != present.home && isIn (path, home) ? from (home, present.home) : path;
    }

    // Some texts are lists, and some folders have a comma in their name.
    static String followAll (const PlacesOfUser& places, const String& text)
    {
        if (const auto whole = places.follow (text); text.containsChar (',') && File::isAbsolutePath (whole) && File (whole).isDirectory())
            return whole;

        String followed;

        for (int start = 0, end = 0; start <= text.length(); start = end + 1)
        {
            end = text.indexOfAnyOf (",\n", start);
            end = end < 0 ? text.length() : end;
            followed << places.follow (text.substring (start, end)) << text.substring (end, end + 1);
        }

        return followed;
    }

    static void followIn (juce::XmlElement& element, const PlacesOfUser& places)
    {
        if (element.isTextElement())
            return element.setText (followAll (places, element.getText()));

        for (int i = 0; i < element.getNumAttributes(); ++i)
            if (const auto& value = element.getAttributeValue (i); value.containsChar ('/'))
                element.setAttribute (element.getAttributeName (i), followAll (places, value));

        for (auto* child : element.getChildIterator())
            followIn (*child, places);
    }

    void PlacesOfUser::follow (juce::XmlElement& document)
    {
        const PlacesOfUser places { document.getStringAttribute (homeName), document.getStringAttribute (documentsName) }, present = now();

        if (places.home != present.home || (places.documents.isNotEmpty() && places.documents != present.documents))
            followIn (document, places);
    }
}
