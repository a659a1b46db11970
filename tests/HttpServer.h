#pragma once
// OpenSSL, which it includes, has a type called as our namespace.
#define UI OpenSslUI
#include <httplib.h>
#undef UI
