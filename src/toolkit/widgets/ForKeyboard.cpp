#include "toolkit/widgets/ForKeyboard.h"
#include "engine/input/Input.h"

bool UsesKeyboard() { return engine::Input::UsesKeyboard(); }
