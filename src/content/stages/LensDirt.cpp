// The dirt that hard landings and explosions leave on the lens. GameHUDModule loads it by this path.
#include "engine/interface/Template.h"
#include "engine/storage/ResourceMaker.h"

using namespace engine;

namespace content {

static const ResourceMaker lensDirt("LensDirt/LensDirt", [](const std::string&) { return Templates::Load("hud/LensDirt"); });

}  // namespace content
