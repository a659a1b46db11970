#pragma once
#include "game/data/DCopy.h"

// Common base of the texts of popups: messages (DMessageData) and conversations (DConvoData).
class DPopupData : public DCopy {};
