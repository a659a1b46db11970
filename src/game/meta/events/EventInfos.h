#pragma once
// Includes the headers of all types of events.
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/events/CommunityEventInfo.h"
#include "game/meta/events/SpecialEventInfo.h"
