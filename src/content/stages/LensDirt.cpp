// Dirt on the lens after a hard landing.
#include "engine/interface/Template.h"
#include "engine/storage/Resources.h"

using namespace engine;

namespace content {

static const ResourceMaker lensDirt("LensDirt/LensDirt", [](const std::string&) { return Templates::Load("hud/LensDirt"); });

}  // namespace content
