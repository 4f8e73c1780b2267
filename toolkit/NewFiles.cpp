/*
 * Passes a path on to the question that has been set, if any.
 */
#include <toolkit/NewFiles.h>

std::atomic<bool (*) (const char*)> makingQuestion { nullptr };

bool mayBeMade (const char* path)
{
    // Loaded once, so that test and call see the same pointer.
    const auto ask = makingQuestion.load();

    return ask == nullptr || ask (path);
}
