#include "ui/store/HomeStoreModule.h"
#include "engine/core/Register.h"

REGISTER(HomeStoreModule);
