// Some libraries bring dozens of others along, and to load them all took half of every program's start. So nothing links to them: each
// of their functions that is called stands in a list as a jump, and the first jump loads them. A function that is missing in the list is
// an error when a program is linked.
//
//     LATE_LIBRARY (zip)                                                       // its file's name comes from korvane_load_late in the build
//     #define FUNCTIONS(late) late (zip, zip_open) late (zip, zip_close)
//     LATE_CALLS (FUNCTIONS)
//     static void cannotLoad (const juce::String& reason)    { throw ... }     // so the program goes on without
//
// For one source file of a shared library.
#pragma once

#include <toolkit/toolkit.h>
#include <dlfcn.h>

[[noreturn]] static void cannotLoad (const juce::String& reason);

static void* foundLate (void* found)
{
    if (found != nullptr)
        return found;

    const auto reason = "This needs a library that is missing: " + juce::String::fromUTF8 (dlerror());
    juce::Logger::writeToLog (reason);    // not all who catch it say it
    cannotLoad (reason);
}

#define LATE_LIBRARY(name) \
    static void* name()    { static void* const library = foundLate (dlopen (LATE_##name, RTLD_NOW)); return library; }

struct LateFunction
{
    void* function;
    void* (*library)();
    const char* name;
};

extern "C" __attribute__ ((visibility ("hidden"), used)) void findLateFunction (LateFunction& late)
{
    __atomic_store_n (&late.function, foundLate (dlsym (late.library(), late.name)), __ATOMIC_RELEASE);
}

#define LATE_CALLS(functions)    functions (LATE_ENTRY) functions (LATE_JUMP)

#define LATE_ENTRY(library, name) \
    extern "C" { __attribute__ ((visibility ("hidden"), used)) LateFunction late_##name { nullptr, library, #name }; }

#define LATE_JUMP(library, name) \
    asm (".text\n .hidden " #name "\n .globl " #name "\n .type " #name ", @function\n" #name ":\n" \
         " movq late_" #name "(%rip), %r10\n testq %r10, %r10\n je 1f\n jmp *%r10\n" \
         "1: leaq late_" #name "(%rip), %r11\n jmp jumpAfterLoading\n");

// Keeps what the call was given, wherever that may be. An exception finds its way through by what .cfi says of the stack.
asm (R"(
    .text
    .type jumpAfterLoading, @function
jumpAfterLoading:
    .cfi_startproc
    subq $200, %rsp
    .cfi_adjust_cfa_offset 200
    movups %xmm0, 0(%rsp)
    movups %xmm1, 16(%rsp)
    movups %xmm2, 32(%rsp)
    movups %xmm3, 48(%rsp)
    movups %xmm4, 64(%rsp)
    movups %xmm5, 80(%rsp)
    movups %xmm6, 96(%rsp)
    movups %xmm7, 112(%rsp)
    movq %rdi, 128(%rsp)
    movq %rsi, 136(%rsp)
    movq %rdx, 144(%rsp)
    movq %rcx, 152(%rsp)
    movq %r8, 160(%rsp)
    movq %r9, 168(%rsp)
    movq %rax, 176(%rsp)
    movq %r11, 184(%rsp)
    movq %r11, %rdi
    call findLateFunction
    movups 0(%rsp), %xmm0
    movups 16(%rsp), %xmm1
    movups 32(%rsp), %xmm2
    movups 48(%rsp), %xmm3
    movups 64(%rsp), %xmm4
    movups 80(%rsp), %xmm5
    movups 96(%rsp), %xmm6
    movups 112(%rsp), %xmm7
    movq 128(%rsp), %rdi
    movq 136(%rsp), %rsi
    movq 144(%rsp), %rdx
    movq 152(%rsp), %rcx
    movq 160(%rsp), %r8
    movq 168(%rsp), %r9
    movq 176(%rsp), %rax
    movq 184(%rsp), %r11
    addq $200, %rsp
    .cfi_adjust_cfa_offset -200
    jmp *(%r11)
    .cfi_endproc
)");
