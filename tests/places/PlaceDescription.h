#pragma once
#include <functional>
#include <string>
#include <vector>

// What a player sees and hears on a screen or in a popup, as lines of text such as:
//    50  12  "Garage"     percent of the screen from the left and from the top, then the text or the name of the picture
//   heard    UIBack       a menu sound
namespace places {

using Lines = std::vector<std::string>;

// Waits until the condition is true, and returns false if that takes too long. While the server is answering, the game's clock
// stands still. Otherwise more game time would pass on a busy machine, which changes what cases contain.
bool AwaitWithServer(const std::function<bool()>& condition, double seconds = 20);

// ---- menu sounds, which are collected from one press to the next

void ForgetSounds();
void RecordSounds(const std::function<bool(const std::string& id)>& isRelevant);  // adds the relevant sounds that are playing now
void Listen(int seconds);                                                         // lets the game run, and records all sounds

// ---- the description

constexpr size_t positionWidth = 9;  // characters of the first column, which contains the position
Lines DescribePlace();               // lists the visible texts and pictures, and the recorded sounds
std::string FindCoveredButtons();    // reports buttons whose middle is covered by a neighbour, which a player would press instead

}  // namespace places
