#pragma once
// Includes httplib.h with OpenSSL. OpenSSL's type UI is renamed, because it would collide with the game's namespace UI.
#define UI UIOfOpenSSL
#include <httplib.h>
#undef UI
