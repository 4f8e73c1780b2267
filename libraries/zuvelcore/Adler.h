// Adler-32 checksums (RFC 1950) of memory and of ranges of files.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>

// A checksum starts at 1 and goes from call to call.
uint32_t AdlerUpdate (uint32_t sum, const unsigned char* data, size_t length);

// The checksum of two ranges that follow one another, from those of both.
uint32_t AdlerCombine (uint32_t first, uint32_t second, uint64_t secondLength);

// False when the file can't be read or ends before `end`, or it was told to stop.
bool AdlerOfFileRange (const char* path, uint64_t begin, uint64_t end, uint32_t& sum, const std::function<bool()>& goesOn = {});
