// The names by which the game's texts refer to icons: <sprite name=Gold>.
#include "engine/interface/Sprites.h"

static const engine::SpriteAlias textIcons[] = {
    {"Cash", "icon/cash"},
    {"index=13", "icon/cash"},  // some texts contain <sprite index=13>
    {"Cash_Black", "icon/cash-black"},
    {"Gold", "icon/gold"},
    {"Gold_Icon", "icon/gold"},
    {"Gold_Black", "icon/gold-black"},
    {"PB_Icon", "icon/clock"},
    {"Power", "icon/power"},
    {"Power_Black", "icon/power"},
    {"PI_Black", "icon/power"},
    {"Garage_Power_One", "icon/power"},
    {"Garage_Power_Two", "icon/power"},
    {"BriefcaseIcon", "icon/case"},
    {"Skip", "icon/arrow"},
    {"Tick_White", "icon/check"},
    {"TournamentPoint", "icon/gold"},
    {"Star", "icon/star"},
    {"Card", "icon/card"},
    {"Respect_Locked", "coin/respect"},
    {"Takedown_Icon", "race/Takedown"},
};
