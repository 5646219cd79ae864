/*
 * Gives the libmpv functions listed here an object each of the same name in Late, with the type
 * from the mpv headers and bound to libmpv.so.2.
 */
#pragma once

#include <KvoBase/latefunction.h>

#include <mpv/client.h>
#include <mpv/render.h>

namespace Late {

#define QUARNEL_MPV_FUNCTION(name) inline const LateFunction<decltype(::name)> name{"libmpv.so.2", #name};
// The upper 16 bits of the API version are its major number: 2.3 is 0x20003, which gives 2.
// Headers of another major version wouldn't fit libmpv.so.2, so the build stops here.
static_assert(MPV_CLIENT_API_VERSION >> 16 == 2, "the library has another name");

QUARNEL_MPV_FUNCTION(mpv_command_async)
QUARNEL_MPV_FUNCTION(mpv_create)
QUARNEL_MPV_FUNCTION(mpv_error_string)
QUARNEL_MPV_FUNCTION(mpv_get_property)
QUARNEL_MPV_FUNCTION(mpv_get_property_async)
QUARNEL_MPV_FUNCTION(mpv_hook_add)
QUARNEL_MPV_FUNCTION(mpv_hook_continue)
QUARNEL_MPV_FUNCTION(mpv_initialize)
QUARNEL_MPV_FUNCTION(mpv_observe_property)
QUARNEL_MPV_FUNCTION(mpv_render_context_create)
QUARNEL_MPV_FUNCTION(mpv_render_context_free)
QUARNEL_MPV_FUNCTION(mpv_render_context_render)
QUARNEL_MPV_FUNCTION(mpv_render_context_set_update_callback)
QUARNEL_MPV_FUNCTION(mpv_set_option)
QUARNEL_MPV_FUNCTION(mpv_set_option_string)
QUARNEL_MPV_FUNCTION(mpv_set_property_async)
QUARNEL_MPV_FUNCTION(mpv_set_property_string)
QUARNEL_MPV_FUNCTION(mpv_set_wakeup_callback)
QUARNEL_MPV_FUNCTION(mpv_terminate_destroy)
QUARNEL_MPV_FUNCTION(mpv_wait_event)

#undef QUARNEL_MPV_FUNCTION

} // namespace Late
