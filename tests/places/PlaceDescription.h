#pragma once
#include <functional>
#include <string>
#include <vector>

// What a player sees and hears at a place of the game, as lines of text.
namespace places {

using Lines = std::vector<std::string>;

// Waits until the condition is true, and returns false if that takes too long. While the server is answering, the game's clock
// stands still. Otherwise more game time would pass on a busy machine, which changes what cases contain.
bool AwaitWithServer(const std::function<bool()>& condition, double seconds = 20);

// ---- menu sounds, which are collected from one press to the next

void ForgetSounds();
void RecordSounds(const std::function<bool(const std::string& id)>& isRelevant);  // those that are playing
void Listen(int frames);  // lets the game run, with frames of .05 s, and records all sounds

// ---- the description

constexpr size_t positionWidth = 9;  // characters at the beginning of each line
Lines DescribePlace();               // lists the visible texts and the recorded sounds
std::string FindCoveredButtons();    // reports buttons whose middle is covered by a neighbour, which a player would press instead

}  // namespace places
