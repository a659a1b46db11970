#include "ui/garage/HomeGarageGridModule.h"
#include "engine/core/Register.h"

REGISTER(HomeGarageGridModule);
