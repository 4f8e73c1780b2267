#include <kit/KvEventHandler.h>

KvEventHandler* KvEventHandler::instance = nullptr;

static std::vector<KvEventHandler::DelegateMaker>& delegateMakers()
{
    static std::vector<KvEventHandler::DelegateMaker> makers;
    return makers;
}

void KvEventHandler::setDelegates (std::vector<DelegateMaker> makers)
{
    jassert (makers.size() <= std::size (Event::delegates));
    delegateMakers() = std::move (makers);
}

KvEventHandler* KvEventHandler::getInstance()
{
    if (instance == nullptr)
        new KvEventHandler();

    return instance;
}

KvEventHandler::KvEventHandler()
{
    instance = this;    // a delegate may ask for the router while it is made

    for (const auto& make : delegateMakers())
        delegates.push_back (make (*this));
}

KvEventHandler::~KvEventHandler()
{
    for (auto& delegate : delegates)    // a vector leaves the order open
        delegate.reset();

    instance = nullptr;
}

void KvEventHandler::handleEvent (int id, juce::Component* sender, EventData data)
{
    const auto selected = std::find (std::begin (Event::delegates), std::end (Event::delegates), Event::delegateOf (id));
    const auto index = (size_t) (selected - std::begin (Event::delegates));

    if (index < delegates.size() && delegates[index] != nullptr)
        delegates[index]->delegatedEvent (Event::code (id), sender, data);
}
