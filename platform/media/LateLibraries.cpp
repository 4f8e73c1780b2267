// libavcodec and libavformat bring a hundred libraries along, which took a third of every program's start. So nothing links to them: each
// of their functions that is called here stands in this file as a jump, and the first jump loads them. A function that is missing in the
// list is an error when a program is linked.
#include <platform/media/FFmpeg.h>
#include <dlfcn.h>

#define LATE_FUNCTIONS(late) \
    late (avcodec, av_get_bits_per_sample) late (avcodec, av_new_packet) late (avcodec, av_packet_alloc) late (avcodec, av_packet_free) \
    late (avcodec, av_packet_rescale_ts) late (avcodec, av_packet_unref) late (avcodec, avcodec_align_dimensions2) \
    late (avcodec, avcodec_alloc_context3) late (avcodec, avcodec_default_get_buffer2) late (avcodec, avcodec_descriptor_get) \
    late (avcodec, avcodec_find_decoder) late (avcodec, avcodec_find_encoder) late (avcodec, avcodec_find_encoder_by_name) \
    late (avcodec, avcodec_flush_buffers) late (avcodec, avcodec_free_context) \
    late (avcodec, avcodec_get_name) late (avcodec, avcodec_open2) \
    late (avcodec, avcodec_parameters_from_context) late (avcodec, avcodec_parameters_to_context) late (avcodec, avcodec_receive_frame) \
    late (avcodec, avcodec_receive_packet) late (avcodec, avcodec_send_frame) late (avcodec, avcodec_send_packet) \
    late (avformat, av_find_best_stream) late (avformat, av_interleaved_write_frame) \
    late (avformat, av_read_frame) late (avformat, av_seek_frame) \
    late (avformat, av_stream_get_side_data) late (avformat, av_write_trailer) late (avformat, avformat_alloc_context) \
    late (avformat, avformat_alloc_output_context2) late (avformat, avformat_close_input) late (avformat, avformat_find_stream_info) \
    late (avformat, avformat_free_context) late (avformat, avformat_index_get_entries_count) late (avformat, avformat_index_get_entry) \
    late (avformat, avformat_new_stream) late (avformat, avformat_open_input) late (avformat, avformat_write_header) \
    late (avformat, avio_alloc_context) late (avformat, avio_context_free) late (avformat, avio_flush) late (avformat, avio_seek)

namespace
{
    // Whoever reads or writes a movie can say why it doesn't work, and the program goes on without.
    template <typename Type>
    Type* orThrow (Type* found)
    {
        if (found != nullptr)
            return found;

        const auto reason = "Movies and sounds need a library that is missing: " + juce::String::fromUTF8 (dlerror());
        juce::Logger::writeToLog (reason);    // not all who catch it say it
        throw media::Error (media::Error::cannotOpen, reason);
    }

    void* load (const char* library)    { return orThrow (dlopen (library, RTLD_NOW)); }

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
    __atomic_store_n (&late.function, orThrow (dlsym (late.library(), late.name)), __ATOMIC_RELEASE);
}

#define LATE_JUMP(library, name) \
    asm (".text\n .hidden " #name "\n .globl " #name "\n .type " #name ", @function\n" #name ":\n" \
         " movq late_" #name "(%rip), %r10\n testq %r10, %r10\n je 1f\n jmp *%r10\n" \
         "1: leaq late_" #name "(%rip), %r11\n jmp jumpAfterLoading\n");
LATE_FUNCTIONS (LATE_JUMP)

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
