#include "game/race/opponents/DriverForm.h"
#include "game/profile/Storage.h"

static constexpr const char* key = "prog_driverForm";
static constexpr float ofBeginners = .89f;  // and of whoever hasn't raced yet

float DriverForm::Usual() { return Storage::Get(key, ofBeginners); }
void DriverForm::Remember(float pace, float counts) { Storage::Set(key, Usual() + counts * (pace - Usual())); }
