#pragma once
#include <map>
#include <string>
#include <vector>

// What a simulated player remembers of the elements that were pressed. Elements are known by their Pressable::name.
class PressHistory {
 public:
  void Clear();                                         // deletes the events, but keeps the boredom of the elements
  void Add(const std::string& element);                 // makes the element more boring
  void AddEvent(const std::string& event);              // anything else that a report has to mention, such as a restart
  void MarkProgress() { progressEnd = events.size(); }  // everything so far has led to progress
  size_t CountSinceProgress() const { return events.size() - progressEnd; }
  std::string Describe() const;

  // ---- boredom
  // Returns 1 for a new element. Increases with each press, and a little with presses of elements that differ only in their text,
  // such as other rows of a list.
  float Boredom(const std::string& element) const;
  void HalveBoredom();

  // ---- popups
  std::string BoringPopup() const;               // the popup in which many presses have led nowhere; "" if there is none
  void BlameOpenerOf(const std::string& popup);  // makes the button that opened the popup as boring as its content

 private:
  std::vector<std::string> events;         // presses and other events, in chronological order
  size_t progressEnd = 0;                  // number of events until the last progress
  std::map<std::string, int> pressCounts;  // by the element's name with and without its text
};
