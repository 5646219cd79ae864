/*
 * Gives each FFmpeg function listed here an object of the same name in the namespace Late, made
 * from the library's file name and the function's name. FFmpeg's headers supply the major versions
 * and, except for av_mallocz, the signatures, so both follow the headers that the program is
 * compiled with. The macros that build the list end with it.
 */
#pragma once

#include "latefunction.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavutil/channel_layout.h>
#include <libavutil/opt.h>
}

namespace Late {

// With a major version of 60, av_packet_alloc gets the file name "libavcodec.so.60" and the text
// "av_packet_alloc". The leading :: takes the signature from FFmpeg's own declaration, not from
// the object in Late.
#define QUARNEL_AV_FUNCTION(library, version, name)                                                          \
    inline const LateFunction<decltype(::name)> name{library ".so." AV_STRINGIFY(version), #name};
#define QUARNEL_CODEC_FUNCTION(name) QUARNEL_AV_FUNCTION("libavcodec", LIBAVCODEC_VERSION_MAJOR, name)
#define QUARNEL_UTIL_FUNCTION(name) QUARNEL_AV_FUNCTION("libavutil", LIBAVUTIL_VERSION_MAJOR, name)

QUARNEL_CODEC_FUNCTION(av_new_packet)
QUARNEL_CODEC_FUNCTION(av_packet_alloc)
QUARNEL_CODEC_FUNCTION(av_packet_free)
QUARNEL_CODEC_FUNCTION(av_packet_unref)
QUARNEL_CODEC_FUNCTION(avcodec_alloc_context3)
QUARNEL_CODEC_FUNCTION(avcodec_find_decoder)
QUARNEL_CODEC_FUNCTION(avcodec_find_encoder)
QUARNEL_CODEC_FUNCTION(avcodec_find_encoder_by_name)
QUARNEL_CODEC_FUNCTION(avcodec_free_context)
QUARNEL_CODEC_FUNCTION(avcodec_open2)
QUARNEL_CODEC_FUNCTION(avcodec_receive_frame)
QUARNEL_CODEC_FUNCTION(avcodec_receive_packet)
QUARNEL_CODEC_FUNCTION(avcodec_send_frame)
QUARNEL_CODEC_FUNCTION(avcodec_send_packet)

QUARNEL_UTIL_FUNCTION(av_channel_layout_copy)
QUARNEL_UTIL_FUNCTION(av_channel_layout_default)
QUARNEL_UTIL_FUNCTION(av_frame_alloc)
QUARNEL_UTIL_FUNCTION(av_frame_free)
QUARNEL_UTIL_FUNCTION(av_frame_get_buffer)
QUARNEL_UTIL_FUNCTION(av_frame_make_writable)
QUARNEL_UTIL_FUNCTION(av_frame_unref)
QUARNEL_UTIL_FUNCTION(av_opt_set)
QUARNEL_UTIL_FUNCTION(av_opt_set_int)
// Its declaration has attributes, which a template can't keep.
inline const LateFunction<void *(size_t)> av_mallocz{
    "libavutil.so." AV_STRINGIFY(LIBAVUTIL_VERSION_MAJOR), "av_mallocz"};

#undef QUARNEL_AV_FUNCTION
#undef QUARNEL_CODEC_FUNCTION
#undef QUARNEL_UTIL_FUNCTION

} // namespace Late
