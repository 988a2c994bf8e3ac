/*
 * Sends HTTP requests and downloads from one worker thread and brings their results back to the
 * game's thread. send() and download() hand a Job to the Worker, which runs its transfers in a
 * single curl loop. What comes of them becomes a function in `answers`; gatherReplies takes what
 * has come so far, and runReplies calls it. A server within the process can stand in for the
 * network, and its replies go through the same queue. The worker changes `downloads` and `open`
 * only through such functions.
 */
#include "engine/network.h"

#include "engine/background.h"
#include "engine/clock.h"
#include "engine/files.h"
#include "engine/newfile.h"
#include "engine/steps.h"

#include <atomic>
#include <condition_variable>
#include <curl/curl.h>
#include <mutex>

namespace {

constexpr long timeOut = 30;  // seconds: for a request, and for a download that stands still
constexpr int mostDownloads = 10;
constexpr std::size_t longestReply = 64 << 20;
constexpr long mostConnections = mostDownloads + 6;  // to one host: requests never wait for downloads

// One transfer, owned by the worker from the moment it is handed over.
struct Job {
    WebRequest request;
    std::function<void(const WebReply&)> onReply;

    // Downloads only.
    DownloadId download = 0;
    // Shared with the entry in `downloads`: the game's side sets it, the worker reads it.
    std::shared_ptr<const std::atomic<bool>> cancelled;
    std::filesystem::path file;
    double size = 0;
    std::unique_ptr<NewFile> out;
    double bytes = 0;
    std::chrono::steady_clock::time_point lastTold = {};

    std::string body;
    curl_slist* headers = nullptr;
};

// Guards only `answers`, the one variable here that the worker's thread touches itself.
std::mutex answersLock;
std::vector<std::function<void()>> answers;   // of all threads
std::vector<std::function<void()>> gathered;  // to be handed over in this frame

// Downloads that somebody waits for.
struct Awaited {
    std::function<void(const Download&)> onEvent;
    std::shared_ptr<std::atomic<bool>> cancelled = std::make_shared<std::atomic<bool>>(false);
};
std::map<DownloadId, Awaited> downloads;
DownloadId lastDownload = 0;
int open = 0;
std::function<WebReply(const WebRequest&)> ownServer;
std::function<void(const WebRequest&, TakeReply)> taker;

void tell(DownloadId id, const Download& event) {
    auto found = downloads.find(id);
    if (found == downloads.end()) return;
    // A copy, as the entry may be erased here or by the listener itself while it runs.
    auto listener = found->second.onEvent;
    if (event.phase != Download::Phase::progress) downloads.erase(found);
    listener(event);
}

// Whether that answer holds the whole file.
bool isComplete(long status, double bytes, double size) {
    // Without a known size any length will do; with 1000 expected, 999 bytes are a failure.
    return status >= 200 && status < 300 && (size <= 0 || bytes == size);
}

// The local server lies on this machine, whatever proxy the system has for the world.
std::string hostsWithoutProxy() {
    const char* others = std::getenv("no_proxy");
    // The curl option replaces the variable of the system, so its hosts are appended.
    return std::string("localhost,127.0.0.1,::1,") + (others ? others : "");
}

class Worker {
public:
    Worker() : multi_(curl_multi_init()), hostsWithoutProxy_(hostsWithoutProxy()) {
        curl_multi_setopt(multi_, CURLMOPT_MAX_HOST_CONNECTIONS, mostConnections);
        // Begins last, when the members it uses are ready.
        thread_ = std::thread([this] { work(); });
    }

    ~Worker() {
        // The flag must be set before the wake-up, or the thread might poll again for up to a
        // second.
        ending_ = true;
        wake();
        thread_.join();
        curl_multi_cleanup(multi_);
    }

    void add(std::unique_ptr<Job> job) {
        std::lock_guard guard(lock_);
        // Counts requests only, so that wait() doesn't hang on downloads.
        requests_ += !job->download;
        waiting_.push_back(std::move(job));
        wake();
    }

    void wake() { curl_multi_wakeup(multi_); }

    // Until all requests have been answered.
    void wait(double ms) {
        std::unique_lock guard(lock_);
        idle_.wait_for(guard, std::chrono::duration<double, std::milli>(ms), [&] { return requests_ == 0; });
    }

private:
    using Running = std::map<CURL*, std::unique_ptr<Job>>;

    void work() {
        Running running;
        while (!ending_) {
            start(running);
            int left = 0;
            curl_multi_perform(multi_, &left);
            bool hasFinished = false;
            while (CURLMsg* message = curl_multi_info_read(multi_, &left)) {
                // Handle and result are read before finish() removes the handle, which ends the
                // life of the message.
                finish(running, message->easy_handle, message->data.result);
                hasFinished = true;
            }
            if (!hasFinished) curl_multi_poll(multi_, nullptr, 0, 1000, nullptr);  // else others may start
        }
        for (auto& [handle, job] : running)
            release(handle, *job);
    }

    void start(Running& running) {
        std::lock_guard guard(lock_);
        for (auto job = waiting_.begin(); job != waiting_.end();) {
            if (mustWait(**job, running)) {
                // Passed over, not blocking: a job further back may start now.
                ++job;
                continue;
            }
            CURL* handle = prepare(**job);
            // Only the pointer moves; the Job keeps its address, which curl got in prepare().
            running[handle] = std::move(*job);
            curl_multi_add_handle(multi_, handle);
            job = waiting_.erase(job);
        }
    }

    // Downloads that are too many, or whose file is still being written by an earlier one.
    static bool mustWait(const Job& job, const Running& running) {
        if (!job.download) return false;
        auto isSameFile = [&](const auto& each) { return each.second->file == job.file; };
        auto isDownload = [](const auto& each) { return each.second->download != 0; };
        // Two jobs for one file would write the same temporary file; with ten downloads running,
        // the eleventh waits.
        return std::ranges::any_of(running, isSameFile) ||
               std::ranges::count_if(running, isDownload) >= mostDownloads;
    }

    CURL* prepare(Job& job) {
        CURL* handle = curl_easy_init();
        curl_easy_setopt(handle, CURLOPT_URL, job.request.url.c_str());
        curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(handle, CURLOPT_NOPROXY, hostsWithoutProxy_.c_str());
        curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(handle, CURLOPT_QUICK_EXIT, 1L);  // never wait for a dead name server
        curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, timeOut);
        curl_easy_setopt(handle, CURLOPT_WRITEDATA, &job);
        curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, &Worker::take);
        if (job.download) {
            // A download has no limit for the whole time: it fails after 30 seconds below one byte
            // a second.
            curl_easy_setopt(handle, CURLOPT_LOW_SPEED_LIMIT, 1L);
            curl_easy_setopt(handle, CURLOPT_LOW_SPEED_TIME, timeOut);
            curl_easy_setopt(handle, CURLOPT_NOPROGRESS, 0L);
            curl_easy_setopt(handle, CURLOPT_XFERINFODATA, &job);
            curl_easy_setopt(handle, CURLOPT_XFERINFOFUNCTION, &Worker::isCancelled);
            // Opened only now, since opening empties the temporary file, which an earlier job may
            // have been writing.
            job.out = std::make_unique<NewFile>(job.file);
        } else {
            curl_easy_setopt(handle, CURLOPT_TIMEOUT, timeOut);
        }
        if (job.request.post) {
            // The length is given because the body may hold zero bytes. curl doesn't copy the
            // body: it must stay in the Job until the transfer is over.
            curl_easy_setopt(handle, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(job.request.body.size()));
            curl_easy_setopt(handle, CURLOPT_POSTFIELDS, job.request.body.data());
        }
        for (const auto& [name, value] : job.request.headers)
            if (name != "Content-Length")
                job.headers = curl_slist_append(job.headers, (name + ": " + value).c_str());
        // An empty value takes out the header with which curl would ask leave before sending a
        // larger body, and wait.
        job.headers = curl_slist_append(job.headers, "Expect:");
        curl_easy_setopt(handle, CURLOPT_HTTPHEADER, job.headers);
        return handle;
    }

    // Asked about once a second, also while nothing arrives.
    static int isCancelled(void* of, curl_off_t, curl_off_t, curl_off_t, curl_off_t) {
        // Anything but 0 makes curl break off the transfer.
        return *static_cast<Job*>(of)->cancelled;
    }

    // Gets bytes from curl as they arrive. Returning fewer than `count` ends the transfer with an
    // error, which finish() turns into a failure.
    static std::size_t take(char* bytes, std::size_t, std::size_t count, void* to) {
        Job& job = *static_cast<Job*>(to);
        if (!job.download) {
            if (job.body.size() + count > longestReply) return 0;
            job.body.append(bytes, count);
            return count;
        }
        job.bytes += double(count);
        // A download of unknown size may grow to 64 MiB, one of known size not a byte beyond it.
        if (job.bytes > (job.size > 0 ? job.size : double(longestReply))) return 0;
        auto now = std::chrono::steady_clock::now();
        if (now - job.lastTold > std::chrono::milliseconds(100)) {
            job.lastTold = now;
            Download event = {job.request.url, Download::Phase::progress, job.bytes};
            // Holds the id, not the job, which may be gone when this runs.
            answerLater([id = job.download, event] { tell(id, event); });
        }
        return job.out->write({bytes, count}) ? count : 0;  // a full disk ends the transfer
    }

    void finish(Running& running, CURL* handle, CURLcode result) {
        std::unique_ptr<Job> job = std::move(running[handle]);
        running.erase(handle);
        long status = 0;
        curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
        release(handle, *job);
        bool hasArrived = result == CURLE_OK;
        if (job->download)
            finishDownload(*job, hasArrived && isComplete(status, job->bytes, job->size));
        else
            finishRequest(std::move(job), hasArrived, int(status));
    }

    static void finishDownload(Job& job, bool isWhole) {
        // The order counts: the file takes its place only if it is whole and nobody has cancelled
        // it.
        bool isKept = isWhole && !*job.cancelled && job.out->putOnDisk();
        job.out.reset();
        auto phase = isKept ? Download::Phase::ended : Download::Phase::failed;
        answerLater([id = job.download, event = Download{job.request.url, phase, job.bytes}] {
            // Runs on the game's thread, so a plain int will do. A cancelled download is counted
            // until here too, though tell() finds no listener for it.
            open--;
            tell(id, event);
        });
    }

    // The job goes along to the game's thread: what `onReply` holds must not end on this one.
    void finishRequest(std::shared_ptr<Job> job, bool hasArrived, int status) {
        WebReply reply = {!hasArrived, status, hasArrived ? std::move(job->body) : ""};
        answerLater([job = std::move(job), reply = std::move(reply)] {
            open--;
            if (job->onReply) job->onReply(reply);
        });
        // Counted down after the answer was queued: when wait() sees 0, gatherReplies finds the
        // replies there.
        std::lock_guard guard(lock_);
        if (--requests_ == 0) idle_.notify_all();
    }

    void release(CURL* handle, Job& job) {
        curl_multi_remove_handle(multi_, handle);
        curl_easy_cleanup(handle);
        // Freed after the handle, as curl keeps using the list until then.
        curl_slist_free_all(std::exchange(job.headers, nullptr));
    }

    CURLM* multi_;
    const std::string hostsWithoutProxy_;
    std::atomic<bool> ending_ = false;
    std::mutex lock_;
    std::condition_variable idle_;
    std::vector<std::unique_ptr<Job>> waiting_;
    int requests_ = 0;  // not answered yet
    std::thread thread_;
};

std::unique_ptr<Worker> worker;

Worker& theWorker() {
    // curl is set up once a run, while the worker can be ended and made anew.
    static bool prepared = curl_global_init(CURL_GLOBAL_DEFAULT) == 0;
    if (!worker && prepared) worker = std::make_unique<Worker>();
    return *worker;
}

void askOwnServer(WebRequest request, std::function<void(const WebReply&)> onReply) {
    // The server is asked from the queue and not within send(), so its replies come later, as
    // those of the network do.
    answerLater([request = std::move(request), onReply = std::move(onReply)] {
        WebReply reply = ownServer ? ownServer(request) : WebReply{.isError = true};
        auto arrive = [onReply, reply] {
            open--;
            if (onReply) onReply(reply);
        };
        reply.delay > 0 ? void(after(reply.delay, nobody, arrive)) : arrive();
    });
}

void keepFromOwnServer(const WebReply& reply, const std::string& url, const std::filesystem::path& file,
                       double size, DownloadId id) {
    // A download cancelled meanwhile leaves no file.
    if (!downloads.contains(id)) return;
    double bytes = double(reply.text.size());
    bool isKept = !reply.isError && isComplete(reply.status, bytes, size) && writeFile(file, reply.text);
    tell(id, {url, isKept ? Download::Phase::ended : Download::Phase::failed, bytes});
}

}  // namespace

void answerLater(std::function<void()> answer) {
    std::lock_guard guard(answersLock);
    answers.push_back(std::move(answer));
}

void send(WebRequest request, std::function<void(const WebReply&)> onReply) {
    // The taker comes before both server and network, and what it takes isn't counted in `open`.
    if (taker) return taker(request, std::move(onReply));
    open++;
    if (ownServer) {
        askOwnServer(std::move(request), std::move(onReply));
        return;
    }
    auto job = std::make_unique<Job>();
    job->request = std::move(request);
    job->onReply = std::move(onReply);
    theWorker().add(std::move(job));
}

DownloadId download(const std::string& url, const std::filesystem::path& file, double size,
                    std::function<void(const Download&)> onEvent) {
    // Starts at 1: a Job with 0 is a request, and cancelDownload leaves 0 behind for none.
    DownloadId id = ++lastDownload;
    downloads[id] = {std::move(onEvent)};
    open++;
    if (ownServer) {
        askOwnServer({.url = url},
                     [=](const WebReply& reply) { keepFromOwnServer(reply, url, file, size, id); });
        return id;
    }
    auto job = std::make_unique<Job>();
    job->request.url = url;
    job->download = id;
    job->cancelled = downloads[id].cancelled;
    job->file = file;
    job->size = size;
    theWorker().add(std::move(job));
    return id;
}

void cancelDownload(DownloadId& id) {
    // The caller's id becomes 0, so a second call finds nothing.
    auto found = downloads.find(std::exchange(id, 0));
    if (found == downloads.end()) return;
    *found->second.cancelled = true;
    downloads.erase(found);
    if (worker) worker->wake();
}

void answerRequestsBy(std::function<WebReply(const WebRequest&)> server) { ownServer = std::move(server); }

void handRequestsTo(std::function<void(const WebRequest&, TakeReply)> newTaker) {
    taker = std::move(newTaker);
}

int openRequests() { return open; }

namespace steps {

void resetNetwork() {
    // The thread ends first; afterwards it can't add to the answers cleared below.
    worker.reset();
    ownServer = nullptr;
    taker = nullptr;
    downloads.clear();
    open = 0;
    gathered.clear();
    std::lock_guard guard(answersLock);
    answers.clear();
}

void gatherReplies() {
    std::lock_guard guard(answersLock);
    std::move(answers.begin(), answers.end(), std::back_inserter(gathered));
    answers.clear();
}

void runReplies() {
    // Emptied before the calls, so an answer may reset the network without breaking this loop.
    for (const auto& answer : std::exchange(gathered, {}))
        answer();
}

void flushRequests(double maxMs) {
    // Waits until the replies are queued; they still need gatherReplies and runReplies.
    if (worker) worker->wait(maxMs);
}

}  // namespace steps
