// What of the system's libraries is loaded when it is needed.
#include <platform/media/FFmpeg.h>
#include <tiffio.h>

// Two of them would tell standard error about every oddity of a file, and the second about each tag that it doesn't know, forty for each
// file that is written.
#define SET_UP_MESSAGES(call)    call (av_log_set_callback) (media::ffmpeg::log);
// `call` stands for the way to a function: CALL_IN_LIBRARY looks it up in a library that was just
// opened, CALL_LINKED names the linked one, so both builds set up the same things. With null for a
// handler libtiff drops the message. The semicolons belong to the macro, so a line that uses it
// ends without one.
#define SET_UP_TIFF(call)        call (TIFFSetErrorHandler) (nullptr); call (TIFFSetWarningHandler) (nullptr);

#ifdef LATE_avcodec
#include <toolkit/LateLibraries.h>

// Doesn't return: the reason travels as a media::Error of the kind cannotOpen, so code that
// already catches media::Error needs no second way to hear of it.
static void cannotLoad (const juce::String& reason)    { throw media::Error (media::Error::cannotOpen, reason); }

// Needs a variable `loaded` with the handle wherever it is used. The name serves twice: as text
// for dlsym, and in decltype for the type that the header declares, which neither calls nor links
// the function. CALL_IN_LIBRARY (TIFFSetErrorHandler) looks up "TIFFSetErrorHandler" and casts the
// address to a pointer of that function's type. The cast checks nothing, so header and library
// must agree.
#define CALL_IN_LIBRARY(name)    reinterpret_cast<decltype (&name)> (foundLate (dlsym (loaded, #name)))

// Hands out the handle only once the log callback is in place, so no function that is looked up
// through it can log before that. This is why it is written out and not made by LATE_LIBRARY as
// those below.
static void* avutil()
{
    // A local static is initialised once, and other threads that come meanwhile wait for it.
    // Should the lambda throw, it stays uninitialised and the next call tries again. The lambda
    // mustn't call avutil() itself, not even by way of a late function: that would enter the same
    // initialisation a second time.
    static void* const library = []
    {
        // RTLD_NOW resolves all that the library needs at once, so one that lacks a symbol fails
        // here and not in the middle of a later call.
        auto* const loaded = foundLate (dlopen (LATE_avutil, RTLD_NOW));
        // Goes by `loaded`, as `library` has no value until the lambda returns.
        SET_UP_MESSAGES (CALL_IN_LIBRARY)
        return loaded;
    }();
    // Nothing here closes the handle, so pointers to functions that were found through it stay
    // valid until the program ends.
    return library;
}

// The same order for libtiff: opening a file can already give warnings, so both handlers must be
// off before TIFFClientOpen can be reached through this handle.
static void* tiff()
{
    static void* const library = []
    {
        auto* const loaded = foundLate (dlopen (LATE_tiff, RTLD_NOW));
        // Becomes two lookups and two calls, one for errors and one for warnings, as libtiff keeps
        // a handler for each.
        SET_UP_TIFF (CALL_IN_LIBRARY)
        return loaded;
    }();
    return library;
}

// These load the two by themselves, and would speak before them.
static void* avcodec()      { static void* const library = (avutil(), foundLate (dlopen (LATE_avcodec, RTLD_NOW)));   return library; }
// The comma operator finishes avutil() before dlopen begins, and drops its result. If
// avformat_open_input is the first function needed, the order is: avutil opened, callback set,
// avformat opened, function looked up. When avutil() throws, this static stays uninitialised too,
// and the next call starts again from there.
static void* avformat()     { static void* const library = (avutil(), foundLate (dlopen (LATE_avformat, RTLD_NOW)));  return library; }
// Depends on tiff() for its order, not for its handle: the handlers are global to libtiff, so
// those set there also hold for what FreeImage does with the same copy of it.
static void* freeimage()    { static void* const library = (tiff(), foundLate (dlopen (LATE_freeimage, RTLD_NOW)));   return library; }

// For these nothing has to be set up between opening and first use. The name in parentheses is the
// one by which the list below assigns each function to its library.
LATE_LIBRARY (swscale)
LATE_LIBRARY (swresample)
LATE_LIBRARY (zip)
LATE_LIBRARY (glib)
LATE_LIBRARY (gobject)
LATE_LIBRARY (gio)
LATE_LIBRARY (secret)
LATE_LIBRARY (nettle)

#define FUNCTIONS(late) \
    late (avcodec, av_get_bits_per_sample) late (avcodec, av_new_packet) late (avcodec, av_packet_alloc) late (avcodec, av_packet_free) \
    late (avcodec, av_packet_get_side_data) late (avcodec, av_packet_new_side_data) late (avcodec, av_packet_make_writable) \
    late (avcodec, av_packet_rescale_ts) late (avcodec, av_packet_unref) \
    late (avcodec, avcodec_align_dimensions2) \
    late (avcodec, avcodec_alloc_context3) late (avcodec, avcodec_default_get_buffer2) late (avcodec, avcodec_descriptor_get) \
    late (avcodec, avcodec_find_decoder) late (avcodec, avcodec_find_encoder) late (avcodec, avcodec_find_encoder_by_name) \
    late (avcodec, avcodec_flush_buffers) late (avcodec, avcodec_free_context) late (avcodec, avcodec_get_name) \
    late (avcodec, avcodec_open2) late (avcodec, avcodec_parameters_from_context) late (avcodec, avcodec_parameters_to_context) \
    late (avcodec, avcodec_receive_frame) late (avcodec, avcodec_receive_packet) late (avcodec, avcodec_send_frame) \
    late (avcodec, avcodec_send_packet) \
    late (avformat, av_find_best_stream) late (avformat, av_interleaved_write_frame) late (avformat, av_read_frame) \
    late (avformat, av_seek_frame) late (avformat, av_stream_get_side_data) late (avformat, av_write_trailer) \
    late (avformat, avformat_alloc_context) late (avformat, avformat_alloc_output_context2) late (avformat, avformat_close_input) \
    late (avformat, avformat_find_stream_info) late (avformat, avformat_free_context) late (avformat, avformat_index_get_entries_count) \
    late (avformat, avformat_index_get_entry) late (avformat, avformat_new_stream) late (avformat, avformat_open_input) \
    late (avformat, avformat_write_header) late (avformat, avio_alloc_context) late (avformat, avio_context_free) \
    late (avformat, avio_read) \
    late (avformat, avio_flush) late (avformat, avio_seek) \
    late (avutil, av_buffer_create) late (avutil, av_channel_layout_copy) late (avutil, av_channel_layout_default) \
    late (avutil, av_channel_layout_uninit) late (avutil, av_dict_free) late (avutil, av_dict_set) late (avutil, av_dict_set_int) \
    late (avutil, av_frame_alloc) late (avutil, av_frame_free) late (avutil, av_frame_get_buffer) late (avutil, av_frame_get_side_data) \
    late (avutil, av_frame_is_writable) late (avutil, av_freep) late (avutil, av_get_bytes_per_sample) \
    late (avutil, av_get_padded_bits_per_pixel) \
    late (avutil, av_image_fill_linesizes) late (avutil, av_image_fill_plane_sizes) late (avutil, av_log_format_line2) \
    late (avutil, av_malloc) late (avutil, av_match_name) \
    late (avutil, av_opt_set) late (avutil, av_opt_set_int) late (avutil, av_pix_fmt_desc_get) \
    late (avutil, av_rescale_q) late (avutil, av_sample_fmt_is_planar) late (avutil, av_strerror) \
    late (swscale, sws_alloc_context) late (swscale, sws_freeContext) late (swscale, sws_getCoefficients) \
    late (swscale, sws_init_context) late (swscale, sws_scale_frame) late (swscale, sws_setColorspaceDetails) \
    late (swresample, swr_alloc_set_opts2) late (swresample, swr_convert) late (swresample, swr_free) \
    late (swresample, swr_get_out_samples) late (swresample, swr_init) late (swresample, swr_inject_silence) \
    late (swresample, swr_set_matrix) \
    late (freeimage, FreeImage_ConvertFromRawBitsEx) late (freeimage, FreeImage_ConvertTo24Bits) \
    late (freeimage, FreeImage_CreateICCProfile) late (freeimage, FreeImage_SaveToHandle) \
    late (freeimage, FreeImage_SetDotsPerMeterX) late (freeimage, FreeImage_SetDotsPerMeterY) late (freeimage, FreeImage_Unload) \
    late (tiff, TIFFClientOpen) late (tiff, TIFFClose) late (tiff, TIFFGetField) late (tiff, TIFFGetFieldDefaulted) \
    late (tiff, TIFFGetStrileByteCount) late (tiff, TIFFIsTiled) late (tiff, TIFFNumberOfStrips) late (tiff, TIFFNumberOfTiles) \
    late (tiff, TIFFReadRGBAImageOriented) late (tiff, TIFFReadScanline) late (tiff, TIFFScanlineSize) late (tiff, TIFFStripSize64) \
    late (tiff, TIFFTileSize64) \
    late (zip, zip_close) late (zip, zip_dir_add) late (zip, zip_discard) late (zip, zip_error_fini) \
    late (zip, zip_error_init_with_code) late (zip, zip_error_strerror) late (zip, zip_fclose) late (zip, zip_open_from_source) \
    late (zip, zip_file_add) late (zip, zip_file_get_external_attributes) late (zip, zip_file_set_external_attributes) \
    late (zip, zip_file_strerror) late (zip, zip_fopen_index) late (zip, zip_fread) late (zip, zip_get_num_entries) \
    late (zip, zip_name_locate) late (zip, zip_open) late (zip, zip_register_cancel_callback_with_state) \
    late (zip, zip_register_progress_callback_with_state) late (zip, zip_source_file) late (zip, zip_source_free) \
    late (zip, zip_source_function_create) late (zip, zip_stat_index) late (zip, zip_strerror) \
    late (glib, g_clear_error) late (glib, g_environ_unsetenv) late (glib, g_filename_to_uri) late (glib, g_free) \
    late (glib, g_get_environ) late (glib, g_spawn_async) late (glib, g_strfreev) \
    late (glib, g_unichar_type) late (glib, g_utf8_casefold) late (glib, g_utf8_normalize) late (glib, g_variant_new) late (glib, g_variant_unref) \
    late (gobject, g_object_unref) late (gobject, g_type_check_instance_cast) \
    late (gio, g_content_type_guess) late (gio, g_content_type_is_a) late (gio, g_file_info_get_content_type) \
    late (gio, g_file_query_info) late (gio, g_app_info_get_default_for_type) late (gio, g_app_info_get_type) late (gio, g_app_info_launch) \
    late (gio, g_app_info_launch_default_for_uri) \
    late (gio, g_app_launch_context_new) late (gio, g_app_launch_context_unsetenv) late (gio, g_bus_get_sync) \
    late (gio, g_dbus_connection_call_sync) late (gio, g_dbus_connection_set_exit_on_close) \
    late (gio, g_desktop_app_info_new_from_filename) late (gio, g_file_new_for_path) late (gio, g_file_trash) \
    late (gio, g_proxy_resolver_get_default) late (gio, g_proxy_resolver_lookup) \
    late (secret, secret_password_clear_sync) late (secret, secret_password_free) late (secret, secret_password_lookup_sync) \
    late (secret, secret_password_store_sync) \
    late (nettle, nettle_sha256_digest) late (nettle, nettle_sha256_init) late (nettle, nettle_sha256_update)

LATE_CALLS (FUNCTIONS)

#else
#define CALL_LINKED(name)    name
[[maybe_unused]] static const bool areSetUp = []
{
    // Runs while the static variables are initialised, as there is no first opening to tie it to.
    // CALL_LINKED leaves the bare name, so this is a plain call of av_log_set_callback. The order
    // among source files isn't fixed, so an initialiser elsewhere can't count on it.
    SET_UP_MESSAGES (CALL_LINKED)
    SET_UP_TIFF (CALL_LINKED)
    return true;
}();
#endif
