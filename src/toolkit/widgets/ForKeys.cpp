/*
 * Gives ForKeys its answer without pulling engine input into the header.
 */
#include "toolkit/widgets/ForKeys.h"
#include "engine/input/Input.h"

bool IsPlayedWithKeys() { return engine::Input::IsWithKeys(); }
