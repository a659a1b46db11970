#pragma once
#include <string>
#include "engine/core/Value.h"

// Packages of seasonal pictures that the game downloads while it runs: each folder in assets/server/bundles/ is a package.
namespace server {

std::string BundleArchive(const std::string& name);                                // "" if there is no such bundle
engine::Value DescribeBundle(const std::string& name, const std::string& server);  // its address and version, for the game

}  // namespace server
