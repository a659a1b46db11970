#include "engine/core/NotBuilt.h"
#include <set>
#include "engine/core/Log.h"

namespace engine {

NotBuilt::NotBuilt(const char* operation) {
  static std::set<std::string> said;
  if (said.insert(operation).second) LogWarning("not built yet: " + std::string(operation));
}

}  // namespace engine
