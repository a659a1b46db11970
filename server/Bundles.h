#pragma once
#include <string>
#include "engine/core/Value.h"

// Bundles of seasonal pictures, which the game downloads while it runs. Each folder in assets/server/bundles/ is a bundle.
namespace server {

std::string BundleArchive(const std::string& name);  // the bundle as a tar file; "" if there is no such bundle

// Returns the bundle's address and version, for the game. serverAddress: such as "http://127.0.0.1:8147/"
engine::Value DescribeBundle(const std::string& name, const std::string& serverAddress);

}  // namespace server
