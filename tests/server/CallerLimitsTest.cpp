#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <deque>
#include "tests/server/Connection.h"
#include "tests/server/ServerTest.h"

// Limits for callers on other machines. The tests reach the server at another address of this machine, so that it takes them for
// another machine; or they act as a proxy on the server's machine, which names the actual caller in the header X-Forwarded-For.
namespace {

constexpr int playersPerDay = 100;  // as in CallProcessor.h: how many players a caller can create each day
constexpr int attempts = playersPerDay + 10;

// Returns this machine's address in its network; "" if it has none.
std::string NetworkAddress() {
  std::string found;
  ifaddrs* addresses = nullptr;
  getifaddrs(&addresses);
  for (const ifaddrs* address = addresses; address; address = address->ifa_next) {
    const bool isIPv4 = address->ifa_addr && address->ifa_addr->sa_family == AF_INET;
    const bool isLoopback = address->ifa_flags & IFF_LOOPBACK;
    if (isIPv4 && !isLoopback) found = inet_ntoa(reinterpret_cast<const sockaddr_in*>(address->ifa_addr)->sin_addr);
  }
  freeifaddrs(addresses);
  return found;
}

struct CallerLimitsTest : ServerTest {
  void AllowOtherMachines() { server.Start(/*port=*/0, engine::Files::DataFolder(), "0.0.0.0"); }

  // Begins on `attempts` new devices, and returns how many of them get a player.
  //   host      the server's address
  //   headers   values of X-Forwarded-For, which the calls have in turn
  int CreatePlayers(const std::string& host, const std::vector<std::string>& headers) {
    int created = 0;
    for (size_t i = 0; i < attempts; ++i) {
      Device newDevice(server, "new device " + std::to_string(i));
      newDevice.host = host;
      newDevice.from = headers[i % headers.size()];
      newDevice.Begin();
      if (newDevice.error == ErrorCode::SUCCESS) ++created;
    }
    return created;
  }
};

// ---- other machines

TEST_F(CallerLimitsTest, OtherMachinesNeedPermission) {
  EXPECT_FALSE(Connection(server, "127.0.0.2").IsOpen());
  AllowOtherMachines();
  EXPECT_TRUE(Connection(server, "127.0.0.2").IsOpen());
}

struct OtherMachineTest : CallerLimitsTest {
  const std::string address = NetworkAddress();

  void SetUp() override {
    if (address.empty()) GTEST_SKIP() << "this machine has no network";
    AllowOtherMachines();
  }
};

TEST_F(OtherMachineTest, CantUseAllConnections) {
  device.Begin();
  constexpr int tooMany = 200;  // see ThrottledHttpServer::MaxPerCaller
  std::deque<Connection> connections;
  for (int i = 0; i < tooMany; ++i) connections.emplace_back(server, address);
  ExpectUnharmed();
}

TEST_F(OtherMachineTest, CanCreateALimitedNumberOfPlayers) {
  // The server ignores these headers, since it only trusts a proxy on its own machine.
  EXPECT_EQ(CreatePlayers(address, {"203.0.113.5", "203.0.113.6"}), playersPerDay);
  device.Begin();
  EXPECT_EQ(device.error, ErrorCode::SUCCESS) << "callers on other machines can't join because of this one";
}

// ---- callers behind a proxy

struct ProxyTest : CallerLimitsTest {
  int CreatePlayers(const std::vector<std::string>& headers) { return CallerLimitsTest::CreatePlayers("127.0.0.1", headers); }
};

TEST_F(ProxyTest, AllNotationsOfAnAddressShareALimit) {
  EXPECT_EQ(CreatePlayers({"203.0.113.5", "::ffff:203.0.113.5"}), playersPerDay);
}

// The proxy adds the caller's address to the header, which may already have others.
TEST_F(ProxyTest, ForgedAddressesAreIgnored) {
  EXPECT_EQ(CreatePlayers({"1.1.1.1, 203.0.113.5", "2.2.2.2, 203.0.113.5"}), playersPerDay);
}

// With IPv6, a household has many addresses, which begin with the same digits.
TEST_F(ProxyTest, HouseholdsHaveOneLimit) { EXPECT_EQ(CreatePlayers({"2001:db8::1", "2001:db8:0:ff::2"}), playersPerDay); }

TEST_F(ProxyTest, TheServersMachineHasNoLimit) { EXPECT_EQ(CreatePlayers({"", "127.0.0.1"}), attempts); }

TEST_F(ProxyTest, ACallersPaymentsAreLimited) {
  constexpr int paymentsPerDay = 200;  // as in CallProcessor.h
  device.from = "203.0.113.5";
  device.Begin();
  int paid = 0;
  for (int i = 0; i < paymentsPerDay + 10; ++i) {
    device.Buy("1ra32_kovrarun_goldpack_tier05", "payment " + std::to_string(i));
    if (device.error == ErrorCode::SUCCESS) ++paid;
  }
  EXPECT_EQ(paid, paymentsPerDay);
}

TEST_F(ProxyTest, ACallerCantUseAllConnections) {
  const std::string incompleteRequest =
      "PUT " + Device::PathOf("x") + " HTTP/1.1\r\nX-Forwarded-For: 203.0.113.5\r\nContent-Length: 5\r\n\r\n";
  constexpr int maxPerCaller = 24;  // as in ThrottledHttpServer::MaxPerCaller
  std::deque<Connection> connections;
  for (int i = 0; i < maxPerCaller; ++i) EXPECT_TRUE(connections.emplace_back(server).Send(incompleteRequest));

  Device sameCaller(server, "phone");
  sameCaller.from = "203.0.113.5";
  // Calls succeed until the server has read all requests above.
  for (int i = 0; i < 10'000 && sameCaller.error == ErrorCode::SUCCESS; ++i) sameCaller.Call("sessionInit");
  EXPECT_EQ(sameCaller.error, ErrorCode::CALL_ERROR_ID_HTTP_RESPONSE);

  Device otherCaller(server, "tablet");
  otherCaller.from = "203.0.113.6";
  otherCaller.Begin();
  EXPECT_EQ(otherCaller.error, ErrorCode::SUCCESS);
}

}  // namespace
