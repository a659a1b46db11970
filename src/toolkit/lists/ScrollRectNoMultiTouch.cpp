/*
 * Registers the scroll view, whose behaviour is defined entirely in its header.
 */
#include "toolkit/lists/ScrollRectNoMultiTouch.h"
#include "engine/core/Register.h"

REGISTER(ScrollRectNoMultiTouch);
