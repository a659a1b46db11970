#include "engine/core/Event.h"

namespace engine {

void EventBase::AddListener(const Listener& listener) {
  // Without this, dead listeners would pile up in an event that is never called.
  if (!depth && listeners.size() == listeners.capacity()) Tidy();
  listeners.push_back(listener);
}
void EventBase::RemoveListener(const Listener& removed) {
  const auto last = std::find_if(listeners.rbegin(), listeners.rend(),
      [&](const Listener& l) { return l.object == removed.object && l.call == removed.call; });
  if (last != listeners.rend()) last->call = nullptr;
  if (!depth) Tidy();
}
void EventBase::RemoveAll() {
  for (auto& l : listeners) l.call = nullptr;
  if (!depth) Tidy();
}
void EventBase::Tidy() {
  std::erase_if(listeners, [](const Listener& l) { return !l.IsThere(); });
}

}  // namespace engine
