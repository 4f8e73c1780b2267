#pragma once

// While one of these lives, typefaces on this thread show only letters of their own, as texts that are rendered do.
class OwnLetters
{
public:
    OwnLetters()     { ++depth; }
    ~OwnLetters()    { --depth; }
    OwnLetters (const OwnLetters&) = delete;

    static bool areWanted()    { return depth > 0; }

private:
    static inline thread_local int depth = 0;
};
