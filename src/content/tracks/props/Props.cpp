#include "content/tracks/props/Props.h"

namespace content {

void AddAreaProps(const Site& site) {
  switch (site.course.area) {
    case Area::River: return AddRiverProps(site);
    case Area::Docks: return AddDocksProps(site);
    case Area::Downtown: return AddDowntownProps(site);
    case Area::Freeway: return AddFreewayProps(site);
    case Area::Industry: return AddIndustryProps(site);
    case Area::Quarry: return AddQuarryProps(site);
    case Area::RaisedFreeway: return AddRaisedFreewayProps(site);
    case Area::Tunnel: return AddTunnelProps(site);
    case Area::Mountain: return AddMountainProps(site);
    case Area::Bunker: return AddBunkerProps(site);
    case Area::Cave: return AddCaveProps(site);
    case Area::Ice: return AddIceProps(site);
    case Area::Count: break;
  }
}

}  // namespace content
