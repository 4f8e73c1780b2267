/*
 * Stands in for malloc and its kin, and holds each thread to the bytes that its account has left.
 * A request is checked against the account first, then glibc does the work, and what it really
 * gave is charged; free credits it again. MemoryBudget sets the account of its thread and restores
 * it at the end, so budgets and pauses must end on the thread that made them, the last one first.
 */
#include <toolkit/MemoryBudget.h>
#include <algorithm>
#include <cerrno>
#include <malloc.h>

namespace
{
    struct Account
    {
        bool isOn = false;
        std::size_t left = 0;

        bool has (std::size_t bytes)
        {
            if (! isOn || bytes <= left)
                return true;

            errno = ENOMEM;
            return false;
        }

        // Charges the usable size, which can be more than was asked for and checked; the min keeps
        // `left` from wrapping below zero. A null pointer has size 0 and costs nothing.
        void* paid (void* memory)
        {
            if (isOn)
                left -= std::min (left, malloc_usable_size (memory));

            return memory;
        }

        // Blocks from before the budget are credited too, so `left` can rise above what the budget
        // began with.
        void giveBack (void* memory)
        {
            if (isOn)
                left += malloc_usable_size (memory);
        }
    };

    // Asked in each allocation, and so without a call
    thread_local __attribute__ ((tls_model ("initial-exec"))) constinit Account account;
}

// An inner budget can't get more than the outer one has left.
MemoryBudget::MemoryBudget (std::size_t bytes)
    : most (account.isOn ? std::min (bytes, account.left) : bytes), before (account.left), wasOn (account.isOn)
{
    account = { true, most };
}

// What an outer one has is less by what is still in use.
MemoryBudget::~MemoryBudget()
{
    // If the outer one had 100 and this one 60, of which 20 are still in use, the outer one goes
    // on with 80. The inner min covers a `left` that has grown beyond `most`: then nothing counts
    // as used.
    const auto used = most - std::min (most, account.left);
    account = { wasOn, before - std::min (before, used) };
}

// While it is off, nothing is checked, charged or credited, and `left` stays as it was.
MemoryBudget::Pause::Pause() : wasOn (account.isOn)    { account.isOn = false; }
MemoryBudget::Pause::~Pause()                          { account.isOn = wasOn; }

// Sanitizers have their own.
#if ! (__has_feature (address_sanitizer) || __has_feature (thread_sanitizer) || __has_feature (memory_sanitizer))
extern "C"
{
    void* __libc_malloc (std::size_t);
    void* __libc_calloc (std::size_t, std::size_t);
    void* __libc_realloc (void*, std::size_t);
    void* __libc_memalign (std::size_t, std::size_t);
    void __libc_free (void*);

    void* malloc (std::size_t size) noexcept    { return account.has (size) ? account.paid (__libc_malloc (size)) : nullptr; }

    void* calloc (std::size_t number, std::size_t size) noexcept
    {
        std::size_t bytes = 0;
        const bool isTooMuch = __builtin_mul_overflow (number, size, &bytes);
        // When the product overflows, glibc's calloc is left to refuse it, and the null that it
        // returns costs nothing.
        return isTooMuch || account.has (bytes) ? account.paid (__libc_calloc (number, size)) : nullptr;
    }

    void* realloc (void* memory, std::size_t size) noexcept
    {
        // Measured now, as the old block may be gone after the call.
        const auto had = account.isOn ? malloc_usable_size (memory) : 0;

        // Only the growth has to fit: from 1000 usable bytes to 1500 takes 500.
        if (! account.has (size - std::min (size, had)))
            return nullptr;

        auto* const moved = __libc_realloc (memory, size);

        // A null for a size above 0 means that the old block is still there, so the account stays
        // as it is. With size 0 glibc has freed it.
        if (account.isOn && (moved != nullptr || size == 0))
        {
            account.left += had;
            account.paid (moved);
        }

        return moved;
    }

    void* memalign (std::size_t alignment, std::size_t size) noexcept
    {
        return account.has (size) ? account.paid (__libc_memalign (alignment, size)) : nullptr;
    }

    void* aligned_alloc (std::size_t alignment, std::size_t size) noexcept    { return memalign (alignment, size); }

    int posix_memalign (void** memory, std::size_t alignment, std::size_t size) noexcept
    {
        // POSIX asks for a power of two that is a multiple of a pointer's size. Errors are
        // returned, and *memory is left alone.
        if (alignment % sizeof (void*) != 0 || alignment == 0 || (alignment & (alignment - 1)) != 0)
            return EINVAL;

        auto* const made = memalign (alignment, size);

        if (made == nullptr)
            return ENOMEM;

        *memory = made;
        return 0;
    }

    void free (void* memory) noexcept
    {
        // Before the block is freed, while its size can still be read.
        account.giveBack (memory);
        __libc_free (memory);
    }
}
#endif
