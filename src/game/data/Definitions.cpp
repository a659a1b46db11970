/*
 * Defines the list that owns the rows passed to Keep.
 */
#include "game/data/Definitions.h"

engine::Static<std::vector<std::unique_ptr<DData>>> Definitions::definitions;
