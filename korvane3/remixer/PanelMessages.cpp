/*
 * Keeps plain pointers to targets that it doesn't own.
 */
#include <korvane3/remixer/PanelMessages.h>

void KvSettingsNotifier::addTarget (KvSettingsTarget* target)
{
    jassert (target != nullptr);

    // A target listed twice would hear each message twice.
    if (std::find (targets.begin(), targets.end(), target) == targets.end())
        targets.push_back (target);
}

void KvSettingsNotifier::addTargets (std::initializer_list<KvSettingsTarget*> list)
{
    for (auto* target : list)
        addTarget (target);
}

void KvSettingsNotifier::removeTarget (KvSettingsTarget* target)    { std::erase (targets, target); }

bool KvSettingsNotifier::notifyTarget (VIDEOSETTINGS_MSG code, EventData data)
{
    bool goOn = true;

    // A panel may add or remove others, or itself, because of the message.
    for (auto* target : std::vector (targets))
    {
        // The loop runs over a copy: a target added meanwhile first hears the next message, one
        // removed still gets this one.
        target->handleNotification (code, data, goOn);

        if (! goOn)
            return false;
    }

    return true;
}
