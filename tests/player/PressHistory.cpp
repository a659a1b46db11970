/*
 * Logs what a simulated player pressed and derives from it which elements and popups have become
 * boring. The events form one list that progressEnd divides: those before it led on, those after
 * it are the current stretch without progress. The press counts are kept apart from this list, so
 * boredom outlasts both progress and Clear.
 */
#include "tests/player/PressHistory.h"
#include <algorithm>
#include <sstream>
#include <string_view>
#include "tests/player/ScreenContents.h"

static constexpr size_t patience = 15;  // number of presses in one popup after which the player leaves it

void PressHistory::Clear() {
  events.clear();
  // Has to change together with events: a progressEnd beyond the end of the list would make the
  // unsigned subtraction in CountSinceProgress wrap around.
  progressEnd = 0;
}

void PressHistory::Add(const std::string& element) {
  ++pressCounts[element];
  const std::string withoutText = NameWithoutText(element);
  // An element without text has the same name in both forms and must not be counted twice for one
  // press.
  if (withoutText != element) ++pressCounts[withoutText];
  AddEvent(element);
}

void PressHistory::AddEvent(const std::string& event) { events.push_back(event); }

std::string PressHistory::Describe() const {
  constexpr size_t maxShown = 25;
  std::ostringstream text;
  text << "\nThe last presses that led on:";
  // With 40 events before the last progress, this starts at 15; with 10, the minimum keeps the
  // start at 0 instead of wrapping around.
  for (size_t i = progressEnd - std::min(progressEnd, maxShown); i < progressEnd; ++i) text << "\n  " << events[i];

  std::map<std::string, int> counts;
  for (size_t i = progressEnd; i < events.size(); ++i) ++counts[events[i]];
  text << "\nThe " << CountSinceProgress() << " presses since then:";
  for (auto& [event, count] : counts) text << "\n  " << count << " x " << event;
  return text.str();
}

// ---- boredom

float PressHistory::Boredom(const std::string& element) const {
  const auto countPresses = [&](const std::string& name) {
    const auto found = pressCounts.find(name);
    return found == pressCounts.end() ? 0.f : float(found->second);
  };
  const std::string withoutText = NameWithoutText(element);
  const float similarPresses = withoutText == element ? 0 : countPresses(withoutText);
  // If a list row was pressed twice and its neighbours twice, the shared name has 4 presses: 1 + 2
  // + 4 / 4 = 4. An untouched row of that list gets 1 + 0 + 1 = 2.
  return 1 + countPresses(element) + similarPresses / 4;
}

void PressHistory::HalveBoredom() {
  // Integer division turns a single press into 0, so the element counts as new again.
  for (auto& [element, count] : pressCounts) count /= 2;
}

// ---- popups

// Returns the popup to which an element belongs, "UI/Canvas/Popups/Garage_Car", or "" for other elements.
static std::string PopupOf(const std::string& element) {
  constexpr std::string_view popups = "UI/Canvas/Popups/";
  return element.starts_with(popups) ? element.substr(0, element.find('/', popups.size())) : "";
}

std::string PressHistory::BoringPopup() const {
  // Also guarantees that at least 15 events exist, which back() and end() - patience below rely
  // on.
  if (CountSinceProgress() < patience) return "";
  const std::string popup = PopupOf(events.back());
  const auto isInPopup = [&](const std::string& event) { return PopupOf(event) == popup; };
  const bool isBoring = std::all_of(events.end() - patience, events.end(), isInPopup);
  return isBoring ? popup : "";
}

void PressHistory::BlameOpenerOf(const std::string& popup) {
  const auto isInPopup = [&](const std::string& event) { return PopupOf(event) == popup; };
  const auto opener = std::find_if_not(events.rbegin(), events.rend(), isInPopup);
  // Only the full name is charged, so similar elements keep their boredom. If the whole history
  // lies in the popup, no opener is known and nothing changes.
  if (opener != events.rend()) pressCounts[*opener] += int(patience);
}
