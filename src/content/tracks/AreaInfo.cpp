#include "content/tracks/AreaInfo.h"
#include <algorithm>
#include "content/tracks/AreaStyle.h"

namespace content {

std::span<const AreaInfo> Areas() {
  static constexpr AreaInfo all[]{
      {Area::River, "LA", "RVR", BIOME::LA_River},
      {Area::Docks, "LA", "DKS", BIOME::LA_docks},
      {Area::Downtown, "LA", "DTN", BIOME::LA_downtown},
      {Area::Freeway, "LA", "FWY", BIOME::LA_freeway},
      {Area::Industry, "LA", "IND", BIOME::LA_Industrial},
      {Area::Quarry, "LA", "QRY", BIOME::LA_Quarry},
      {Area::RaisedFreeway, "LA", "RFW", BIOME::LA_raised_freeway},
      {Area::Tunnel, "LA", "TUN", BIOME::LA_tunnel},
      {Area::Mountain, "SI", "MTN", BIOME::Siberia_Snow},
      {Area::Bunker, "SI", "BNK", BIOME::Siberia_Bunker},
      {Area::Cave, "SI", "CAV", BIOME::Siberia_holder1},
      {Area::Ice, "SI", "ICE", BIOME::Siberia_holder2},
  };
  static_assert(std::size(all) == size_t(Area::Count));
  return all;
}

const AreaInfo& InfoOf(Area area) { return *std::ranges::find(Areas(), area, &AreaInfo::area); }

const char* CodeOf(Area area) { return InfoOf(area).code; }

const AreaInfo* FindArea(std::string_view region, std::string_view code) {
  for (const AreaInfo& info : Areas())
    if (region == info.region && code == info.code) return &info;
  return nullptr;
}

Area AreaOf(BIOME biome) {
  const auto info = std::ranges::find(Areas(), biome, &AreaInfo::biome);
  return info == Areas().end() ? Area::River : info->area;
}

bool IsInSiberia(Area area) { return InfoOf(area).region == std::string_view("SI"); }

bool HasSky(Area area) { return !StyleOf(area).closed; }

}  // namespace content
