#pragma once
#include <string>
#include "engine/core/Value.h"

// Packages of pictures for a season, which the game fetches while it runs: each folder of assets/server/bundles/ is one.
namespace server {

std::string BundleArchive(const std::string& name);                                // "": there is none
engine::Value DescribeBundle(const std::string& name, const std::string& server);  // where the game finds it, and its version

}  // namespace server
