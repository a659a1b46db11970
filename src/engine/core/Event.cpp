#include "engine/core/Event.h"

namespace engine {

void EventBase::AddListener(const Listener& listener) {
  // Calls remove invalid listeners; in an event that is never called, they would pile up without this line. It takes time, so it is
  // only done when the list would need more memory.
  if (!depth && listeners.size() == listeners.capacity()) RemoveInvalidListeners();
  listeners.push_back(listener);
}

void EventBase::RemoveListener(const Listener& removed) {
  // If a listener was added twice, this removes the later entry.
  const auto last = std::find_if(listeners.rbegin(), listeners.rend(),
      [&](const Listener& listener) { return listener.object == removed.object && listener.call == removed.call; });
  if (last != listeners.rend()) last->call = nullptr;
  if (!depth) RemoveInvalidListeners();
}

void EventBase::RemoveAll() {
  for (auto& listener : listeners) listener.call = nullptr;
  if (!depth) RemoveInvalidListeners();
}

void EventBase::RemoveInvalidListeners() {
  std::erase_if(listeners, [](const Listener& listener) { return !listener.IsValid(); });
}

}  // namespace engine
