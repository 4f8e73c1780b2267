/*
 * Keeps the sources and compositions, and turns them into XML and back. Each source is held twice,
 * in a list that keeps the order and in a map for finding it by id, and both must change together
 * under the lock. Deleting takes an object out under the lock and destroys it after the lock is
 * released. Loading reads sources first, notes which new id each got, and rewrites the ids in
 * every composition before that is read.
 */
#include <motionstage/scene/Project.h>

#include <mediagate/ImportManager.h>
#include <motionstage/scene/MostLayers.h>

Project& Project::GetInstance()
{
    static Project project;
    return project;
}

void Project::DestroyInstance()
{
    // Empties the project, but the object itself lasts until the program ends: a later
    // GetInstance() gives the same one.
    auto& project = GetInstance();
    ImportManager::DestroyInstance();
    project.DeleteAllComposition();
    project.DeleteAllSources();
}

Project::~Project() = default;

//---- Sources

Source* Project::AddSource (SOURCE_TYPE type)
{
    return AddSource (std::make_unique<Source> (type));
}

// The source must not be null, as its id is read. List and map share it, and the pointer returned
// stays the project's.
Source* Project::AddSource (std::unique_ptr<Source> source)
{
    const juce::ScopedLock scope (lock);
    const auto& added = sources.emplace_back (std::move (source));
    // Among equal ids a multimap puts the new entry last, which find() relies on.
    sourcesById.emplace (added->id, added);
    return added.get();
}

// The last element for which the condition holds.
template <typename Type, typename Condition>
static Type* findLast (const juce::OwnedArray<Type>& list, Condition&& condition)
{
    for (int i = list.size(); --i >= 0;)
        if (condition (*list[i]))
            return list[i];

    return nullptr;
}

// The share from find() ends here, so the pointer is good only while something else, such as the
// project, holds the source.
Source* Project::GetSourceWithId (int id) const    { return find (id).get(); }

std::shared_ptr<Source> Project::find (int id) const
{
    const juce::ScopedLock scope (lock);
    // The entry before the upper bound is the last one added with this id. With ids 3, 5, 5, 8,
    // looking for 5 stops at 8 and steps back to the second 5; looking for 4 steps back to 3,
    // which doesn't match, and gives null.
    const auto next = sourcesById.upper_bound (id);
    return next != sourcesById.begin() && std::prev (next)->first == id ? std::prev (next)->second : nullptr;
}

// A copy of the list, so callers can delete sources while going through it.
std::vector<Source*> Project::GetAllSources() const
{
    const juce::ScopedLock scope (lock);
    std::vector<Source*> all;
    all.reserve (sources.size());

    for (const auto& source : sources)
        all.push_back (source.get());

    return all;
}

void Project::DeleteSource (Source* source)
{
    // The lambda hands the project's share out of the lock, so the source isn't destroyed while
    // the lock is held.
    const auto taken = [&]
    {
        const juce::ScopedLock scope (lock);
        // Compares addresses only, so a pointer to a source that is already gone isn't followed.
        const auto place = std::ranges::find (sources, source, [] (auto& s) { return s.get(); });

        if (place == sources.end())
            return std::shared_ptr<Source>();

        auto found = std::move (*place);
        sources.erase (place);
        // The map's key is the id at the time of adding. Others may have the same id, so the entry
        // must also point to this source.
        const auto [first, end] = sourcesById.equal_range (found->id);
        const auto isIt = [source] (auto& entry) { return entry.second.get() == source; };

        if (const auto entry = std::find_if (first, end, isIt); entry != end)
            sourcesById.erase (entry);
        else
            std::erase_if (sourcesById, isIt);      // its number was changed

        return found;
    }();

    if (taken == nullptr)
        return;

    // Matte sources can have matte sources in turn, each with an importer under its own id.
    for (auto* s = taken.get(); s != nullptr; s = s->matteSource.get())
        ImportManager::GetInstance().DeleteImporter (s->id);
}

void Project::DeleteAllSources()
{
    for (auto* source : GetAllSources())
        DeleteSource (source);
}

//---- Compositions

int Project::GetNewCompositionId()
{
    // Starts at 1 and is atomic, so threads never get the same number. Sources count separately.
    static std::atomic<int> last { 0 };
    return ++last;
}

Composition* Project::AddComposition()
{
    return AddComposition (std::make_unique<Composition> (GetNewCompositionId()));
}

Composition* Project::AddComposition (std::unique_ptr<Composition> composition)
{
    const juce::ScopedLock scope (lock);
    return compositions.add (std::move (composition));
}

Composition* Project::GetCompositionAt (int index) const
{
    const juce::ScopedLock scope (lock);
    // Null for an index outside the list.
    return compositions[index];
}

Composition* Project::GetCompositionOfSource (int sourceId) const
{
    const juce::ScopedLock scope (lock);
    return findLast (compositions, [=] (auto& composition) { return composition.GetSourceId() == sourceId; });
}

std::vector<Composition*> Project::GetAllComposition() const
{
    const juce::ScopedLock scope (lock);
    return { compositions.begin(), compositions.end() };
}

// Out of the list first: what is deleted may delete others from it.
template <typename Type>
static std::unique_ptr<Type> take (juce::OwnedArray<Type>& list, const Type* object, const juce::CriticalSection& lock)
{
    const juce::ScopedLock scope (lock);
    // An object that isn't in the list has index -1, which removes nothing and gives null.
    return std::unique_ptr<Type> (list.removeAndReturn (list.indexOf (object)));
}

void Project::DeleteComposition (Composition* composition)
{
    // The pointer returned dies at the end of this statement, when take() has already released the
    // lock.
    take (compositions, composition, lock);
}

void Project::DeleteAllComposition()
{
    // Goes through a copy. If deleting one composition removes another, that one is no longer
    // found in the list and is passed over.
    for (auto* composition : GetAllComposition())
        DeleteComposition (composition);
}

//---- Files

std::unique_ptr<juce::XmlElement> Project::GetXmlElement() const
{
    auto root = std::make_unique<juce::XmlElement> ("REMIX_PROJ");
    // Must come before the compositions, because loading goes through the children in order and
    // needs the new source ids by then.
    auto* list = root->createNewChildElement ("SOURCES");

    // Sounds give no element and are left out.
    for (auto* source : GetAllSources())
        if (auto element = source->GetXml())
            list->addChildElement (element.release());

    for (auto* composition : GetAllComposition())
        root->addChildElement (composition->GetXml().release());

    return root;
}

// Gives all layers and nested pictures in a composition's element the new ids of their sources; 0 where there is none.
static void renumberSources (juce::XmlElement& element, const std::map<int, int>& newIds)
{
    // -1 stands for an element without the attribute, which stays without it.
    const auto old = element.getIntAttribute ("sourceid", -1);

    if (old != -1)
    {
        const auto found = newIds.find (old);
        // With 4 mapped to 12, a 4 becomes 12 and an unmapped 9 becomes 0, an id that no new
        // source gets.
        element.setAttribute ("sourceid", found == newIds.end() ? 0 : found->second);
    }

    for (auto* child : element.getChildIterator())
        renumberSources (*child, newIds);
}

Project::Loaded Project::LoadFromXml (const juce::XmlElement* root)
{
    Loaded loaded;

    if (root == nullptr || ! root->hasTagName ("REMIX_PROJ"))
        return loaded;

    // Lives to the end of the load, so that all parts share one count. Inside another load it
    // joins the count of that one.
    const CountedParts allTogether;
    bool isOlder = true;
    int numCompositions = 0;

    // One composition with a "sourceid" is enough to make the project a newer one.
    for (auto* composition : root->getChildWithTagNameIterator ("COMPOSITION"))
        isOlder = isOlder && ! composition->hasAttribute ("sourceid");

    for (auto* child : root->getChildIterator())
    {
        if (child->hasTagName ("SOURCES"))
        {
            // Past the limit, elements aren't even read. Unknown and incomplete ones don't count
            // towards it.
            for (auto* element : child->getChildIterator())
                if (auto source = loaded.sources.size() < mostSources ? Source::GetSource (*element) : nullptr)
                {
                    loaded.sources.push_back (AddSource (std::move (source)));
                    loaded.sourceIds[element->getIntAttribute ("sourceid")] = loaded.sources.back()->id;
                }
        }
        else if (child->hasTagName ("COMPOSITION") && ++numCompositions <= mostCompositions)
        {
            // A copy, since the ids in it are rewritten and the caller's element is const.
            juce::XmlElement element (*child);

            // Older projects tie a composition to the source that shows it by giving both the same id. In others it is a coincidence.
            if (isOlder)
                if (const auto shownBy = loaded.sourceIds.find (element.getIntAttribute ("id", -1));
                    shownBy != loaded.sourceIds.end() && GetSourceWithId (shownBy->second)->type == SOURCE_TYPE::composition)
                    element.setAttribute ("sourceid", shownBy->first);

            // Must follow the step for older projects, which sets the id from the file, not the
            // new one. If source 4 was added as 12, a composition with id 4 gets "sourceid" 4
            // there and 12 here.
            renumberSources (element, loaded.sourceIds);

            loaded.composition = AddComposition();
            loaded.composition->LoadFromXml (element);
        }
    }

    return loaded;
}
