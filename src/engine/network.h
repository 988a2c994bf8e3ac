// Network: HTTP requests and downloads. Answers come in later frames, in any order; requests outlive the
// screen that sent them.
#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <utility>
#include <vector>

struct WebRequest {
    std::string url;
    bool post = false;
    std::vector<std::pair<std::string, std::string>> headers = {};
    std::string body = {};
};

struct WebReply {
    bool isError = false;  // no answer at all: no connection, time-out
    int status = 0;
    std::string text = {};
    double delay = 0;  // ms of the game's time that a server within the process lets pass
};

void send(WebRequest request, std::function<void(const WebReply&)> onReply);

struct Download {
    enum class Phase { progress, ended, failed };

    std::string url;
    Phase phase;
    double bytes;  // so far
};

// Saves under a temporary name and renames when complete. `size` above 0 must be the length of the file. At
// most ten run at once, the others wait.
using DownloadId = std::uint64_t;
DownloadId download(const std::string& url, const std::filesystem::path& file, double size,
                    std::function<void(const Download&)> onEvent);
// Calls nothing more.
void cancelDownload(DownloadId& download);

// Answers requests within the process instead of over sockets; called on the game's thread, in order.
void answerRequestsBy(std::function<WebReply(const WebRequest&)> server);
// Hands requests over instead of sending them; whoever takes them answers when he wants.
using TakeReply = std::function<void(const WebReply&)>;
void handRequestsTo(std::function<void(const WebRequest&, TakeReply)> taker);
// Requests and downloads on their way.
int openRequests();
