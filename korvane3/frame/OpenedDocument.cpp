#include <korvane3/frame/OpenedDocument.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvStateManager.h>
#include <kit/KvEventHandler.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/dialogs/MessagesTogether.h>
#include <widgetry/dialogs/TzDialog.h>

static std::vector<const OpenedDocument*>& kinds()    // filled while the library loads
{
    static std::vector<const OpenedDocument*> all;
    return all;
}

OpenedDocument::OpenedDocument (const char* e, Reader r) : extension (e), read (std::move (r))
{
    kinds().push_back (this);
}

OpenedDocument::OpenedDocument (const char* e, Event::Id event)
    : OpenedDocument (e, [event] (const juce::File& file)
                         {
                             auto path = file.getFullPathName();
                             KvEventHandler::getInstance()->handleEvent (event, &path);
                         })
{
}

OpenedDocument::~OpenedDocument()    { std::erase (kinds(), this); }

const OpenedDocument* OpenedDocument::findKind (const juce::String& path)
{
    const auto& all = kinds();
    const auto found = std::find_if (all.begin(), all.end(), [&] (auto* kind) { return path.endsWithIgnoreCase (kind->extension); });
    return found != all.end() ? *found : nullptr;
}

bool OpenedDocument::isRead (const juce::String& extension)    { return findKind (extension) != nullptr; }

juce::StringArray OpenedDocument::readArguments (const juce::StringArray& arguments)
{
    juce::StringArray paths;

    for (const auto& argument : arguments)
        if (argument.equalsIgnoreCase ("-r") && ! paths.isEmpty())
            paths.getReference (paths.size() - 1) += " -r";    // belongs to the list before it
        else if (isToBeRendered (argument) && juce::File::getCurrentWorkingDirectory().getChildFile (argument).exists())
            paths.add (argument + "/");    // a file that is only called so, by whoever sent it
        else
            paths.add (argument);

    return paths;
}

void OpenedDocument::open (const juce::String& commandLine)
{
    auto path = commandLine.trim();
    const bool render = isToBeRendered (path);

    if (render)
        path = path.dropLastCharacters (2).trimEnd();

    const auto* kind = findKind (path);

    if (kind == nullptr)
        return;

    if (juce::Component::getCurrentlyModalComponent() != nullptr)
    {
        TzDialog atOnce (TzDialogNotification);    // also while the messages of a render wait for its end
        Utilities::showMessageIn (atOnce, "This operation could not be completed because another Korvane 3 user process is being "
                                          "performed. Please wait until the current Korvane 3 operation is complete and then try again.");
        return;
    }

    std::optional<MessagesTogether> afterRender;

    if (render)    // whoever asked for that may not sit here
        afterRender.emplace();

    const juce::ScopedValueSetter<bool> untilRendered (opening, true), withoutUser (rendered, render);
    const auto file = juce::File::getCurrentWorkingDirectory().getChildFile (path);
    const auto& state = *KvStateManager::getInstance();
    const bool hadChanges = state.isBatchAltered();
    kind->read (file);

    // If the file wasn't read, the list that stood before would be rendered. That can be the same one, whose changes the user keeps.
    if (const bool hasStayed = hadChanges && state.isBatchAltered();
        render && ! hasStayed && KvDataModel::getInstance()->getBatchListName() == file.getFullPathName())
        KvEventHandler::getInstance()->handleEvent (Event::renderAll);
}
