#pragma once
#include <map>
#include "tests/World.h"

// Somebody who has never seen the game. Looks at the screen, presses what leads on, and knows none of it by name: what a
// finger points at comes first, then what shines, then what is large; interest fades with each press, and a little with those of
// its neighbours in a list. In races the computer has the wheel, until the race waits for a hand.
class NewPlayer {
 public:
  NewPlayer(int width, int height, const char* language) : width(width), height(height), language(language) {}
  static void TakeData(const std::string& folder);  // of somebody who has played; it isn't changed
  static void Later(int days);                      // the game is launched so many days from now
  void Launch();                                    // with what is stored
  void Quit();
  bool PlayUntil(const std::function<bool()>& there);  // false: nothing leads on any more
  void TapAround(double seconds, uint32_t seed);       // anything, anywhere, and the back key
  // Presses whatever can be pressed, also twice, too early and on the way back; turns the device, and closes the game anywhere.
  bool Fidget(int presses, uint32_t seed);                        // false: nothing can be pressed any more
  std::map<std::string, std::pair<int, int>> vainPresses;         // by thing: how many changed nothing to be seen, and all
  static std::string Reached();                                   // what nobody wants to lose
  static inline void (*run)(double seconds) = engine::RunFrame;   // each frame: who measures them steps in
  static inline void (*look)(const std::string& next) = nullptr;  // before each press: who wants to see what the player sees
  // How dear things are to somebody who knows what they want, 1 for what is like others; they also look further down lists.
  static inline float (*taste)(const std::string& thing) = nullptr;
  static inline bool drives = false;  // who looks at the frames has the wheel, not the computer
  void Rest();                        // what bores is half as dull afterwards
  std::string Sees() const;           // where it stands, what can be read and pressed there, and what was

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
  void LeaveWhatBores();  // a popup in which nothing leads on, and what led there

  int width, height;
  const char* const language;
  std::map<std::string, int> pressed;  // how often, by name with and without its text
  std::vector<std::string> tried;      // since something was reached
  std::vector<std::string> story;      // all that was pressed on the way to the next station
};
