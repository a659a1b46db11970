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
  static void TakeData(const std::string& folder);  // copies the data of an advanced player; the folder isn't changed
  static void Later(int days);                      // sets the clock of the next launch ahead
  void Launch();                                    // uses the stored data
  void Quit();
  bool PlayUntil(const std::function<bool()>& there);  // returns false if nothing leads on any more
  void TapAround(double seconds, uint32_t seed);       // taps at random places, and presses the back key
  // Presses anything, also twice or too early. Presses the back key, turns the device and closes the game at random.
  bool Fidget(int presses, uint32_t seed);                        // returns false if there is nothing left to press
  std::map<std::string, std::pair<int, int>> vainPresses;         // by element: presses without a visible effect, and all presses
  static std::string Reached();                                   // the player's progress
  static inline void (*run)(double seconds) = engine::RunFrame;   // runs a frame; tests can replace it to measure frames
  static inline void (*look)(const std::string& next) = nullptr;  // called before each press, for tests that take pictures
  // The interest of an experienced player in an element: 1 is average. With it, the player also scrolls through lists.
  static inline float (*taste)(const std::string& thing) = nullptr;
  static inline bool drives = false;  // true: `run` drives in races, and not the computer
  void Rest();                        // halves the boredom with elements that were pressed before
  std::string Sees() const;           // describes the screen, what can be read and pressed there, and the last presses

 private:
  struct Thing {
    std::string name;
    engine::Vector2 at;
    float appeal;
    engine::Vector2 drag{0};
  };
  std::vector<Thing> Things() const;  // that can be pressed
  void Press(const Thing& thing);
  float Interest(const Thing& thing) const;
  void Turn();
  void LeaveWhatBores();  // leaves a popup in which nothing leads on, and avoids what opened it

  int width, height;
  const char* const language;
  std::map<std::string, int> pressed;  // number of presses, by name with and without the text
  std::vector<std::string> tried;      // since the last progress
  std::vector<std::string> story;      // all presses since the start of PlayUntil
};
