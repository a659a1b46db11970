#pragma once
#include "data/DCopy.h"

// A maker of cars.
class DManufacturer : public DCopy {};
