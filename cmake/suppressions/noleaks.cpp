// For programs on Qt's offscreen platform, which forgets its screen. No part of that stack has a name of its own.
extern "C" int __lsan_is_turned_off()
{
    return 1;
}
