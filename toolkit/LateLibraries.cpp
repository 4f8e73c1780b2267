// The library for requests brings twenty others: it is loaded with the first request.
#ifdef LATE_curl
#include <toolkit/LateLibraries.h>

// The exception unwinds through jumpAfterLoading to whoever called the curl function. Nothing is
// stored by then, so the next call tries to load again.
static void cannotLoad (const juce::String& reason)    { throw std::runtime_error (reason.toStdString()); }

// Has to come before LATE_CALLS, whose entries take the address of the function curl() that is
// defined here.
LATE_LIBRARY (curl)

#define FUNCTIONS(late) \
    late (curl, curl_easy_cleanup) late (curl, curl_easy_getinfo) late (curl, curl_easy_init) late (curl, curl_easy_setopt) \
    late (curl, curl_multi_add_handle) late (curl, curl_multi_cleanup) late (curl, curl_multi_fdset) late (curl, curl_multi_info_read) \
    late (curl, curl_multi_init) late (curl, curl_multi_perform) late (curl, curl_multi_remove_handle) late (curl, curl_multi_timeout) \
    late (curl, curl_slist_append) late (curl, curl_slist_free_all) late (curl, curl_version_info)

LATE_CALLS (FUNCTIONS)
#endif
