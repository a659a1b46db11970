#include "engine/core/Object.h"
#include <cxxabi.h>
#include <mutex>
#include "engine/core/World.h"

namespace engine {

// The generation of a slot is odd while its object exists: creation and destruction each add 1.
std::atomic<uint32_t> Identity::generations[slotCount];
static uint32_t freeSlots[Identity::slotCount];  // a stack of slots for reuse
static uint32_t freeSlotCount = 0;
static uint32_t firstUnusedSlot = 1;  // this slot and those after it were never used. Slot 0 stays unused: see Identity

// Guards the slots and World::pendingDeletion, since worker threads create and destroy meshes and textures.
static constinit std::mutex objectMutex;

static uint32_t TakeSlot() {
  if (freeSlotCount > 0) return freeSlots[--freeSlotCount];
  if (firstUnusedSlot == Identity::slotCount) throw std::length_error("too many objects");
  return firstUnusedSlot++;
}

Object::Object() {
  std::lock_guard lock(objectMutex);
  id.slot = TakeSlot();
  id.generation = ++Identity::generations[id.slot];
}

void Object::InvalidateRefs() {
  if (!id.IsAlive()) return;  // needs no lock: only its owner destroys an object, so no other thread does it at the same time
  std::lock_guard lock(objectMutex);
  ++Identity::generations[id.slot];
  freeSlots[freeSlotCount++] = id.slot;
}

void DeleteLater(Object* object) {
  object->InvalidateRefs();
  std::lock_guard lock(objectMutex);
  world.pendingDeletion.push_back(object);
}

std::vector<Object*> TakePendingDeletion() {
  std::lock_guard lock(objectMutex);
  return std::exchange(world.pendingDeletion, {});
}

std::string ClassName(const std::type_info& type) {
  std::unique_ptr<char, void (*)(void*)> demangled(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), std::free);
  const std::string name = demangled ? demangled.get() : type.name();  // "engine::Static<a::B>" gives "Static<a::B>"
  const size_t templateArguments = name.find('<');
  const size_t lastColon = name.rfind(':', templateArguments);
  return lastColon == name.npos ? name : name.substr(lastColon + 1);
}

}  // namespace engine
