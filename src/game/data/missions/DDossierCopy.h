#pragma once
#include "game/data/DCopy.h"

// A text in the dossier of a character.
class DDossierCopy : public DCopy {};
