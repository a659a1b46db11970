#pragma once
#include "engine/core/EnumNames.h"

// Lighting and weather of a race. Levels and races store the names, which begin with a place: LA, cuba, SI or siberia, tokyo.
ENUM(COLORGRADE_ENVIRONMENT,
    NONE = -1,            // old name of None
    None = -1,            // no scheme
    cgScheme_garage,      // showroom
    cgScheme_LA,          // clear daylight
    cgScheme_cuba,        // tropical daylight
    cgScheme_siberia,     // snow
    cgScheme_tokyo,       // night
    cgScheme_siberiaB,    // twilight over snow
    cgScheme_LADusk,      // dusk
    cgScheme_LAOvercast,  // rain
    cgScheme_LASmog,      // smog
    cgScheme_SIOvercast,  // snowfall
    cgScheme_SIDay,       // frost
    cgScheme_SITunnel,    // tunnel
    MAX)                  // number of schemes
