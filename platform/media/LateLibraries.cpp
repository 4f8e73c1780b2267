// libavcodec and libavformat bring a hundred libraries along, which took a third of every program's start. So nothing links to them: each of
// their functions that is called here stands in this file as a jump, and the first jump loads them. A function that is missing in the list is
// an error when a program is linked.
#include <platform/media/FFmpeg.h>
#include <dlfcn.h>
#include <iostream>

#define LATE_FUNCTIONS(late) \
    late (avcodec, av_get_bits_per_sample) late (avcodec, av_new_packet) late (avcodec, av_packet_alloc) late (avcodec, av_packet_free) \
    late (avcodec, av_packet_rescale_ts) late (avcodec, av_packet_unref) late (avcodec, avcodec_align_dimensions2) \
    late (avcodec, avcodec_alloc_context3) late (avcodec, avcodec_default_get_buffer2) late (avcodec, avcodec_descriptor_get) \
    late (avcodec, avcodec_find_decoder) late (avcodec, avcodec_find_encoder) late (avcodec, avcodec_find_encoder_by_name) \
    late (avcodec, avcodec_flush_buffers) late (avcodec, avcodec_free_context) late (avcodec, avcodec_get_name) late (avcodec, avcodec_open2) \
    late (avcodec, avcodec_parameters_from_context) late (avcodec, avcodec_parameters_to_context) late (avcodec, avcodec_receive_frame) \
    late (avcodec, avcodec_receive_packet) late (avcodec, avcodec_send_frame) late (avcodec, avcodec_send_packet) \
    late (avformat, av_find_best_stream) late (avformat, av_interleaved_write_frame) late (avformat, av_read_frame) late (avformat, av_seek_frame) \
    late (avformat, av_stream_get_side_data) late (avformat, av_write_trailer) late (avformat, avformat_alloc_context) \
    late (avformat, avformat_alloc_output_context2) late (avformat, avformat_close_input) late (avformat, avformat_find_stream_info) \
    late (avformat, avformat_free_context) late (avformat, avformat_index_get_entries_count) late (avformat, avformat_index_get_entry) \
    late (avformat, avformat_new_stream) late (avformat, avformat_open_input) late (avformat, avformat_write_header) \
    late (avformat, avio_alloc_context) late (avformat, avio_context_free) late (avformat, avio_flush) late (avformat, avio_seek)

namespace
{
    void* load (const char* library)
    {
        if (auto* loaded = dlopen (library, RTLD_NOW))
            return loaded;

        std::cerr << dlerror() << std::endl;
        std::exit (1);
    }

    void* avcodec()     { static void* const library = load ("libavcodec.so."  AV_STRINGIFY (LIBAVCODEC_VERSION_MAJOR));  return library; }
    void* avformat()    { static void* const library = load ("libavformat.so." AV_STRINGIFY (LIBAVFORMAT_VERSION_MAJOR)); return library; }

    struct Late
    {
        void* function;
        void* (*library)();
        const char* name;
    };
}

#define LATE_ENTRY(library, name) extern "C" { __attribute__ ((visibility ("hidden"), used)) Late late_##name { nullptr, library, #name }; }
LATE_FUNCTIONS (LATE_ENTRY)

extern "C" __attribute__ ((visibility ("hidden"), used)) void findLateFunction (Late& late)
{
    auto* found = dlsym (late.library(), late.name);

    if (found == nullptr)
    {
        std::cerr << dlerror() << std::endl;
        std::exit (1);
    }

    __atomic_store_n (&late.function, found, __ATOMIC_RELEASE);
}

#define LATE_JUMP(library, name) \
    asm (".text\n .hidden " #name "\n .globl " #name "\n .type " #name ", @function\n" #name ":\n" \
         " movq late_" #name "(%rip), %r10\n testq %r10, %r10\n je 1f\n jmp *%r10\n" \
         "1: leaq late_" #name "(%rip), %r11\n jmp jumpAfterLoading\n");
LATE_FUNCTIONS (LATE_JUMP)

// Keeps what the call was given, wherever that may be.
asm (R"(
    .text
    .type jumpAfterLoading, @function
jumpAfterLoading:
    pushq %rdi
    pushq %rsi
    pushq %rdx
    pushq %rcx
    pushq %r8
    pushq %r9
    pushq %rax
    pushq %r11
    subq $136, %rsp
    movups %xmm0, (%rsp)
    movups %xmm1, 16(%rsp)
    movups %xmm2, 32(%rsp)
    movups %xmm3, 48(%rsp)
    movups %xmm4, 64(%rsp)
    movups %xmm5, 80(%rsp)
    movups %xmm6, 96(%rsp)
    movups %xmm7, 112(%rsp)
    movq %r11, %rdi
    call findLateFunction
    movups (%rsp), %xmm0
    movups 16(%rsp), %xmm1
    movups 32(%rsp), %xmm2
    movups 48(%rsp), %xmm3
    movups 64(%rsp), %xmm4
    movups 80(%rsp), %xmm5
    movups 96(%rsp), %xmm6
    movups 112(%rsp), %xmm7
    addq $136, %rsp
    popq %r11
    popq %rax
    popq %r9
    popq %r8
    popq %rcx
    popq %rdx
    popq %rsi
    popq %rdi
    jmp *(%r11)
)");
