#pragma once
#include "data/DCopy.h"

// The words of a popup.
class DPopupData : public DCopy {};
