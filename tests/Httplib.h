#pragma once
// httplib.h with OpenSSL, whose type UI would collide with the game's namespace of that name.
#define UI UIOfOpenSSL
#include <httplib.h>
#undef UI
