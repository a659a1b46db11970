#include "engine/core/Pointers.h"
#include "engine/core/Object.h"

namespace engine {

void ThrowNullReference(const std::type_info& type) {
  throw std::logic_error("a reference to " + ClassName(type) + " was used while it was null");
}

void ThrowDestroyedReference(const std::type_info& type) {
  throw std::logic_error("a reference to " + ClassName(type) + " was used after its destruction");
}

}  // namespace engine
