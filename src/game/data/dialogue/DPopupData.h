#pragma once
#include "game/data/DCopy.h"

// The texts of a popup.
class DPopupData : public DCopy {};
