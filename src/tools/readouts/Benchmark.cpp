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
    if (BeginOverlay("benchmark", ImVec2(0, .5f), /*extraFlags=*/0)) {
      ImGui::SetNextItemWidth(ImGui::GetFontSize() * 9);
      if (TextField(("Address (UDP " + std::to_string(port) + ")").c_str(), ip)) StoreAddress(ip);
    }
    ImGui::End();
    ++frames;
    if (frames < framesPerMessage) return;
    char line[96];  // REN: ms for drawing all cameras; MEM: MB in use
    std::snprintf(line, sizeof line, "FPS %.1f REN %.1f MEM %.1f", frames / std::max(Clock::realTime - lastMessageTime, .001),
        Display::LastCounts().drawMilliseconds, MegabytesInUse());
    SendString(line);
    frames = 0;
    lastMessageTime = Clock::realTime;
  }

 private:
  static constexpr int port = 8051;
  static constexpr int framesPerMessage = 120;

  static std::string StoredAddress() { return Settings::GetText("benchmark_ip", "127.0.0.1"); }
  static void StoreAddress(const std::string& address) { Settings::SetText("benchmark_ip", address); }

  void SendString(const std::string& message) const {
    sockaddr_in address = {};
    address.sin_family = AF_INET;
    address.sin_port = htons(port);
    if (inet_pton(AF_INET, ip.c_str(), &address.sin_addr) != 1) return LogError("benchmark_ip isn't a valid address: " + ip);
    const int client = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    if (client < 0 || sendto(client, message.data(), message.size(), 0, reinterpret_cast<sockaddr*>(&address), sizeof address) < 0)
      LogError("Can't send to " + ip + ": " + std::strerror(errno));
    if (client >= 0) close(client);
  }

  std::string ip = StoredAddress();
  int frames = 0;                            // since the last message
  double lastMessageTime = Clock::realTime;  // s
};
const Readout benchmark("benchmark", &AddReadout<BenchmarkClient>);

}  // namespace
