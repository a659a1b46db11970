// The names by which the game's texts refer to icons: <sprite name=Gold>.
#include "engine/interface/Sprites.h"

static const engine::SpriteAlias textIcons[] = {
    // ---- money
    {"Cash", "icon/cash"},
    {"Cash_Black", "icon/cash-black"},
    {"index=13", "icon/cash"},  // some texts contain <sprite index=13>
    {"Gold", "icon/gold"},
    {"Gold_Icon", "icon/gold"},
    {"Gold_Black", "icon/gold-black"},

    // ---- a car's power
    {"Power", "icon/power"},
    {"Power_Black", "icon/power"},
    {"PI_Black", "icon/power"},
    {"Garage_Power_One", "icon/power"},
    {"Garage_Power_Two", "icon/power"},

    // ---- prizes
    {"BriefcaseIcon", "icon/case"},
    {"Card", "icon/card"},
    {"Respect_Locked", "coin/respect"},
    {"Star", "icon/star"},
    {"TournamentPoint", "icon/gold"},

    // ---- races
    {"PB_Icon", "icon/clock"},  // personal best
    {"Takedown_Icon", "race/Takedown"},

    // ---- buttons
    {"Skip", "icon/arrow"},
    {"Tick_White", "icon/check"},
};
