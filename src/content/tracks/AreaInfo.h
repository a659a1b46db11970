#pragma once
#include <span>
#include <string_view>
#include "content/tracks/Piece.h"
#include "game/race/track/LevelController.h"

namespace content {

// How levels refer to an area. For the look of its roads, see AreaStyle.
struct AreaInfo {
  Area area;
  const char* region;  // "LA" for Los Angeles, "SI" for Siberia
  const char* code;    // such as "RVR" for the river
  BIOME biome;
};
std::span<const AreaInfo> Areas();  // all areas
const AreaInfo& InfoOf(Area area);
const char* CodeOf(Area area);
const AreaInfo* FindArea(std::string_view region, std::string_view code);  // null: there is no such area
Area AreaOf(BIOME biome);                                                  // River for a biome without an area of its own

bool IsInSiberia(Area area);  // all other areas are in Los Angeles
bool HasSky(Area area);       // false where a roof covers all roads, as in tunnels

}  // namespace content
