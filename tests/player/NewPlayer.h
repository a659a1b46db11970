#pragma once
#include <map>
#include "tests/World.h"

// Simulates a player who has never seen the game. It looks at the screen and presses what seems to lead on, without knowing any
// element. It prefers what a finger points at, then what is highlighted, then what is large. Its interest in an element decreases
// with each press, and a little with presses of neighbours in a list. In races the computer drives, until the race waits for
// input.
class NewPlayer {
 public:
  NewPlayer(int width, int height, const char* language) : width(width), height(height), language(language) {}
  static void CopyData(const std::string& folder);  // copies the data of an advanced player; the folder isn't changed
  static void SetClockAhead(int days);              // for the next launch
  void Launch();                                    // uses the stored data
  void Quit();
  bool PlayUntil(const std::function<bool()>& isDone);  // returns false if nothing leads on any more
  void TapRandomly(double seconds, uint32_t seed);      // taps at random places, and presses the back key
  // Presses anything, also twice or too early. Presses the back key, turns the device and closes the game at random.
  bool PressRandomly(int presses, uint32_t seed);          // returns false if there is nothing left to press
  std::map<std::string, std::pair<int, int>> vainPresses;  // by element: presses without a visible effect, and all presses
  static std::string DescribeProgress();
  static inline void (*runFrame)(double seconds) = engine::RunFrame;     // tests can replace it to measure frames
  static inline void (*beforePress)(const std::string& next) = nullptr;  // called before each press, for tests that take pictures
  // The interest of an experienced player in an element: 1 is average. With it, the player also scrolls through lists.
  static inline float (*preference)(const std::string& element) = nullptr;
  static inline bool drivesItself = false;  // true: `runFrame` drives in races, and not the computer
  void HalveBoredom();                      // with elements that were pressed before
  std::string DescribeScreen() const;       // what can be read and pressed there, and the last presses

 private:
  struct Pressable {
    std::string name;
    engine::Vector2 point;
    float appeal;
    engine::Vector2 drag{0};
  };
  std::vector<Pressable> FindPressables() const;
  void Press(const Pressable& element);
  float Interest(const Pressable& element) const;
  void RotateDevice();
  void LeaveBoringPopup();  // leaves a popup in which nothing leads on, and avoids what opened it

  int width, height;
  const char* const language;
  std::map<std::string, int> pressCounts;  // by name with and without the text
  std::vector<std::string> pressesSinceProgress;
  std::vector<std::string> allPresses;  // since the start of PlayUntil
};
