#include "toolkit/widgets/ForKeyboard.h"
#include "engine/input/Input.h"

// Defined in this file, so that the header doesn't include the engine's input.
bool UsesKeyboard() { return engine::Input::UsesKeyboard(); }
