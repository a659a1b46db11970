#pragma once
#include "game/data/DCopy.h"

// The words of a popup.
class DPopupData : public DCopy {};
