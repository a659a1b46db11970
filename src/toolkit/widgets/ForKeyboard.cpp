#include "toolkit/widgets/ForKeyboard.h"
#include "engine/input/Input.h"

// Here, so that the header doesn't need the engine's input.
bool UsesKeyboard() { return engine::Input::UsesKeyboard(); }
