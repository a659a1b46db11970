#pragma once
// The kinds of events.
#include "meta/events/ChainEventInfo.h"
#include "meta/events/ChallengeInfo.h"
#include "meta/events/CommunityEventInfo.h"
#include "meta/events/SpecialEventInfo.h"
