#include "ui/events/HomeLiveEventsModule.h"
#include "engine/core/Register.h"

REGISTER(HomeLiveEventsModule);
