// The server behind real HTTP, as strangers on this machine may treat it.
#include "localserver/door.h"

#include "tests/localserver/device.h"

#include <arpa/inet.h>
#include <fstream>
#include <httplib.h>

namespace {

// Puts the server of ServerTest behind an HttpDoor on the loopback interface and reaches it with
// httplib clients and with bare sockets. The constructor lays two files in the downloads folder,
// starts the server anew and only then opens the door on it, because a restart destroys the server
// that the door was given. The tests then look at what arrives, how long it takes and how far the
// memory peak of the process rises. Client and server share that process, so the memory of both
// counts.
class DoorTest : public ServerTest {
protected:
    DoorTest() {
        std::filesystem::create_directories(folder / "downloads/image");
        std::ofstream(folder / "downloads/image/small.png") << "0123456789";
        std::ofstream(folder / "downloads/image/large.png");
        // resize_file needs a file that exists, hence the empty one made just before. It grows
        // without passing 64 MiB through memory, which would raise the peak from the start.
        std::filesystem::resize_file(folder / "downloads/image/large.png", largeFile);
        restart();
        // Port 0 lets the system pick a free one, so connected and client have to ask the door for
        // it.
        door = std::make_unique<HttpDoor>(*server, 0);
    }
    // This runs before the destructor of ServerTest, so the door is gone before the server and the
    // folder are.
    ~DoorTest() override { door.reset(); }

    // The test writes the bytes itself, so a request can stay unfinished. The caller closes the
    // descriptor.
    int connected() {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(std::uint16_t(door->port()));
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        int made = socket(AF_INET, SOCK_STREAM, 0);
        EXPECT_EQ(connect(made, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
        return made;
    }
    httplib::Client client() { return httplib::Client("127.0.0.1", door->port()); }

    // The most memory that this program has ever held, in bytes.
    static std::size_t peak() {
        std::ifstream status("/proc/self/status");
        std::size_t kilobytes = 0;
        // The number after this label is in kilobytes. It never falls, so a difference between two
        // calls shows only growth beyond the earlier peak.
        for (std::string word; status >> word;)
            if (word == "VmHWM:") status >> kilobytes;
        return kilobytes << 10;
    }

    static constexpr std::size_t largeFile = 64 << 20;
    std::unique_ptr<HttpDoor> door;
};

}  // namespace

TEST_F(DoorTest, ManyDownloadsNeedLittleMemory) {
    std::size_t before = peak();
    std::atomic<std::size_t> bytes = 0;
    std::vector<std::thread> players;
    for (int i = 0; i < 8; i++)
        players.emplace_back([&] {
            client().Get("/files/image/large.png", [&](const char*, std::size_t length) {
                // Only the length is kept; storing the pieces would add the client's copies to the
                // peak.
                bytes += length;
                return true;
            });
        });
    for (std::thread& each : players)
        each.join();
    EXPECT_EQ(bytes, 8 * largeFile);
    EXPECT_LT(peak() - before, largeFile);
}

TEST_F(DoorTest, OneRangeIsServedAndManyAreRefused) {
    auto ask = [&](const char* range) {
        return client().Get("/files/image/small.png", httplib::Headers{{"Range", range}});
    };
    // Both ends of a range count: bytes 2 to 4 of "0123456789" are "234".
    EXPECT_EQ(ask("bytes=2-4")->body, "234");
    EXPECT_EQ(ask("bytes=0-,0-,0-")->status, 416);
}

TEST_F(DoorTest, NobodyWaitsBehindRequestsThatNeverEnd) {
    std::vector<int> sockets;
    for (int i = 0; i < 100; i++) {
        sockets.push_back(connected());
        // The empty line that ends a header is left out, so the server can't know the request to
        // be complete.
        constexpr std::string_view half = "POST /php/dbioa.php HTTP/1.1\r\nContent-Length: 9\r\n";
        ASSERT_GT(write(sockets.back(), half.data(), half.size()), 0);
    }
    auto start = std::chrono::steady_clock::now();
    auto answer = client().Post("/php/dbioa.php", "getTime", "application/x-www-form-urlencoded");
    ASSERT_TRUE(answer);
    EXPECT_GT(std::stoll(answer->body), 0);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(2));
    for (int each : sockets)
        close(each);
}

TEST_F(DoorTest, ARequestWithoutAnEndIsCutOff) {
    std::size_t before = peak();
    const std::pair<const char*, const char*> cases[] = {
        {"", "a"},
        {"GET / HTTP/1.1\r\n", "X-Header: value\r\n"},
        {"POST /php/dbioa.php HTTP/1.1\r\nContent-Length: 99999999999\r\n\r\n", "a"}};
    for (auto [begin, piece] : cases) {
        int socket = connected();
        std::string words = begin;
        std::size_t sent = 0;
        constexpr std::size_t most = 100 << 20;
        // The loop ends when send fails, as it does once the server has closed the connection, or
        // after 100 MiB, which fails the test.
        for (ssize_t got = 0; got >= 0 && sent < most; sent += std::size_t(std::max<ssize_t>(0, got))) {
            while (words.size() < 65536)
                words += piece;
            // Without MSG_NOSIGNAL a write to a closed connection would raise SIGPIPE and end the
            // test program.
            got = ::send(socket, words.data(), words.size(), MSG_NOSIGNAL);
            words.clear();
        }
        EXPECT_LT(sent, most) << begin;
        close(socket);
    }
    // Each short line of a header costs many times its length, above all under a sanitizer. Without an end
    // they would take more than a gigabyte.
    EXPECT_LT(peak() - before, 200u << 20);
}

TEST_F(DoorTest, ClosesAtOnceWhoeverIsOnTheLine) {
    std::vector<int> sockets = {connected(), connected()};
    ASSERT_GT(write(sockets[1], "GET", 3), 0);
    ASSERT_TRUE(client().Get("/files/image/small.png"));  // by now both are served
    auto start = std::chrono::steady_clock::now();
    door.reset();
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(2));
    for (int each : sockets)
        close(each);
}

// The number of the wish comes with the header.
TEST_F(DoorTest, RepeatedPostIsOneDeed) {
    set("gemfree", 300);
    set("money", 10000);
    std::string body =
        "t%40roll%26mid%40" + std::to_string(player.account) + "%26gid%402%26cnt%4010=" + player.identity();
    auto post = [&](const char* wish) {
        return client()
            .Post("/php/gacha_proc.php", httplib::Headers{{"Request-Id", wish}}, body,
                  "application/x-www-form-urlencoded")
            ->body;
    };
    std::string first = post("door-1");
    EXPECT_EQ(post("door-1"), first);
    // One payment of 9000 leaves 1000 of the 10000; the repeated wish took nothing more.
    EXPECT_EQ(player.status()["money"].whole(), 1000);
    EXPECT_NE(post("door-2"), first);
}
