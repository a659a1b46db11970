/*
 * Averages the frame rate and drawing time over 120 frames, then sends them with the memory use as
 * one UDP datagram. Draw must run once per frame, since it counts the frames itself and adds up
 * their drawing times. SendAverages turns the sums into a line of text, hands it to SendString and
 * starts the next group. The receiver's address comes from the stored settings, and an edit in the
 * overlay is stored there again.
 */
#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>
#include <cstring>
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/interface/DeveloperPanel.h"
#include "engine/render/Display.h"
#include "engine/storage/Settings.h"
#include "tools/Fields.h"
#include "tools/MegabytesInUse.h"
#include "tools/readouts/Readout.h"

using namespace engine;

namespace {

// Sends performance data to another machine, as lines of text over UDP.
class BenchmarkClient : public DeveloperPanel {
 public:
  void Draw() override {
    DrawAddressField();
    ++frames;
    drawMilliseconds += Display::LastCounts().drawMilliseconds;
    // The comparison can be exact, because the count rises by one per call and SendAverages sets
    // it back to 0.
    if (frames == framesPerMessage) SendAverages();
  }

 private:
  void DrawAddressField() {
    if (BeginOverlay("benchmark", ImVec2(0, .5f), /*extraFlags=*/0)) {
      ImGui::SetNextItemWidth(ImGui::GetFontSize() * 9);
      if (TextField(("Address (UDP " + std::to_string(port) + ")").c_str(), ip)) StoreAddress(ip);
    }
    ImGui::End();
  }

  void SendAverages() {
    // The lower limit of 1 ms keeps the division below from dividing by zero. Example: 120 frames
    // in 2 s with 960 ms of drawing give "FPS 60.0 REN 8.0".
    const double seconds = std::max(Clock::realTime - lastMessageTime, .001);
    char line[96];  // REN: ms for drawing a frame; MEM: MB in use
    std::snprintf(line, sizeof line, "FPS %.1f REN %.1f MEM %.1f", frames / seconds, drawMilliseconds / frames, MegabytesInUse());
    SendString(line);
    frames = 0;
    drawMilliseconds = 0;
    lastMessageTime = Clock::realTime;
  }

  static constexpr int port = 8051;
  static constexpr int framesPerMessage = 120;

  static std::string StoredAddress() { return Settings::GetText("benchmark_ip", "127.0.0.1"); }
  static void StoreAddress(const std::string& address) { Settings::SetText("benchmark_ip", address); }

  void SendString(const std::string& message) const {
    sockaddr_in receiver = {};
    receiver.sin_family = AF_INET;
    receiver.sin_port = htons(port);
    // inet_pton accepts only a numeric IPv4 address, so a host name ends here with a logged error.
    if (inet_pton(AF_INET, ip.c_str(), &receiver.sin_addr) != 1)
      return LogError("Can't send performance data: " + ip + " isn't an IP address");
    const int connection = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    const auto* const address = reinterpret_cast<const sockaddr*>(&receiver);
    // The error text is built before close, which could overwrite errno.
    if (connection < 0 || sendto(connection, message.data(), message.size(), 0, address, sizeof receiver) < 0)
      LogError("Can't send performance data to " + ip + ": " + std::strerror(errno));
    if (connection >= 0) close(connection);
  }

  std::string ip = StoredAddress();
  int frames = 0;                            // since the last message
  float drawMilliseconds = 0;                // of all these frames
  double lastMessageTime = Clock::realTime;  // s
};
const Readout benchmark("benchmark", &AddReadout<BenchmarkClient>);

}  // namespace
