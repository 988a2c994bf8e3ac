#include "engine/network.h"

#include "engine/background.h"
#include "engine/clock.h"
#include "engine/files.h"
#include "engine/steps.h"

#include <atomic>
#include <condition_variable>
#include <curl/curl.h>
#include <fstream>
#include <mutex>

namespace {

constexpr long timeOut = 30;  // seconds: for a request, and for a download that stands still
constexpr int mostDownloads = 10;
constexpr long mostConnections = mostDownloads + 6;  // to one host: requests never wait for downloads

// One transfer, owned by the worker from the moment it is handed over.
struct Job {
    WebRequest request;
    std::function<void(const WebReply&)> onReply;

    // Downloads only.
    DownloadId download = 0;
    std::shared_ptr<const std::atomic<bool>> cancelled;
    std::filesystem::path file;
    double size = 0;
    std::ofstream out;
    std::chrono::steady_clock::time_point lastTold = {};

    std::string body;
    curl_slist* headers = nullptr;

    std::filesystem::path beside() const { return file.string() + "." + std::to_string(download) + ".part"; }
};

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

void tell(DownloadId id, const Download& event) {
    auto found = downloads.find(id);
    if (found == downloads.end()) return;
    auto listener = found->second.onEvent;
    if (event.phase != Download::Phase::progress) downloads.erase(found);
    listener(event);
}

// Puts a complete download in its place.
bool keep(const Job& job, int status, double bytes) {
    std::error_code fault;
    bool isComplete =
        !*job.cancelled && status >= 200 && status < 300 && (job.size <= 0 || bytes == job.size);
    if (isComplete) std::filesystem::rename(job.beside(), job.file, fault);
    if (!isComplete || fault) std::filesystem::remove(job.beside(), fault);
    return isComplete && !fault;
}

class Worker {
public:
    Worker() : multi_(curl_multi_init()) {
        curl_multi_setopt(multi_, CURLMOPT_MAX_HOST_CONNECTIONS, mostConnections);
        thread_ = std::thread([this] { work(); });
    }

    ~Worker() {
        ending_ = true;
        curl_multi_wakeup(multi_);
        thread_.join();
        curl_multi_cleanup(multi_);
    }

    void add(std::unique_ptr<Job> job) {
        std::lock_guard guard(lock_);
        requests_ += !job->download;
        waiting_.push_back(std::move(job));
        curl_multi_wakeup(multi_);
    }

    // Until all requests have been answered.
    void wait(double ms) {
        std::unique_lock guard(lock_);
        idle_.wait_for(guard, std::chrono::duration<double, std::milli>(ms), [&] { return requests_ == 0; });
    }

private:
    void work() {
        std::map<CURL*, std::unique_ptr<Job>> running;
        while (!ending_) {
            start(running);
            int left = 0;
            curl_multi_perform(multi_, &left);
            int queued = 0;
            while (CURLMsg* message = curl_multi_info_read(multi_, &queued))
                if (message->msg == CURLMSG_DONE) finish(running, message->easy_handle, message->data.result);
            curl_multi_poll(multi_, nullptr, 0, 1000, nullptr);
        }
        for (auto& [handle, job] : running) {
            release(handle, *job);
            if (job->download) keep(*job, 0, 0);
        }
    }

    void start(std::map<CURL*, std::unique_ptr<Job>>& running) {
        std::lock_guard guard(lock_);
        auto isDownload = [](const auto& each) { return each.second->download != 0; };
        auto loading = std::count_if(running.begin(), running.end(), isDownload);
        for (auto job = waiting_.begin(); job != waiting_.end();) {
            bool mustWait = (*job)->download && loading >= mostDownloads;
            if (mustWait) {
                ++job;
                continue;
            }
            loading += (*job)->download != 0;
            CURL* handle = prepare(**job);
            running[handle] = std::move(*job);
            curl_multi_add_handle(multi_, handle);
            job = waiting_.erase(job);
        }
    }

    static CURL* prepare(Job& job) {
        CURL* handle = curl_easy_init();
        curl_easy_setopt(handle, CURLOPT_URL, job.request.url.c_str());
        curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(handle, CURLOPT_QUICK_EXIT, 1L);  // never wait for a dead name server
        curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, timeOut);
        curl_easy_setopt(handle, CURLOPT_WRITEDATA, &job);
        curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, &Worker::take);
        if (job.download) {
            curl_easy_setopt(handle, CURLOPT_LOW_SPEED_LIMIT, 1L);
            curl_easy_setopt(handle, CURLOPT_LOW_SPEED_TIME, timeOut);
            curl_easy_setopt(handle, CURLOPT_NOPROGRESS, 0L);
            curl_easy_setopt(handle, CURLOPT_XFERINFODATA, &job);
            curl_easy_setopt(handle, CURLOPT_XFERINFOFUNCTION, &Worker::isCancelled);
            std::error_code fault;
            std::filesystem::create_directories(job.file.parent_path(), fault);
            job.out.open(job.beside(), std::ios::binary | std::ios::trunc);
        } else {
            curl_easy_setopt(handle, CURLOPT_TIMEOUT, timeOut);
        }
        if (job.request.post) {
            curl_easy_setopt(handle, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(job.request.body.size()));
            curl_easy_setopt(handle, CURLOPT_POSTFIELDS, job.request.body.data());
        }
        for (const auto& [name, value] : job.request.headers)
            if (name != "Content-Length")
                job.headers = curl_slist_append(job.headers, (name + ": " + value).c_str());
        job.headers = curl_slist_append(job.headers, "Expect:");
        curl_easy_setopt(handle, CURLOPT_HTTPHEADER, job.headers);
        return handle;
    }

    // Asked about once a second, also while nothing arrives.
    static int isCancelled(void* of, curl_off_t, curl_off_t, curl_off_t, curl_off_t) {
        return *static_cast<Job*>(of)->cancelled;
    }

    static std::size_t take(char* bytes, std::size_t, std::size_t count, void* to) {
        Job& job = *static_cast<Job*>(to);
        if (!job.download) {
            job.body.append(bytes, count);
            return count;
        }
        job.out.write(bytes, std::streamsize(count));
        auto now = std::chrono::steady_clock::now();
        if (now - job.lastTold > std::chrono::milliseconds(100)) {
            job.lastTold = now;
            answerLater([id = job.download, event = Download{job.request.url, Download::Phase::progress,
                                                             double(job.out.tellp())}] { tell(id, event); });
        }
        return job.out ? count : 0;  // a full disk ends the transfer
    }

    void finish(std::map<CURL*, std::unique_ptr<Job>>& running, CURL* handle, CURLcode result) {
        std::shared_ptr<Job> job = std::move(running[handle]);
        running.erase(handle);
        long status = 0;
        curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
        release(handle, *job);
        bool arrived = result == CURLE_OK;
        if (job->download) {
            double bytes = double(job->out.tellp());
            job->out.close();
            bool kept = keep(*job, arrived && job->out ? int(status) : 0, bytes);
            Download event = {job->request.url, kept ? Download::Phase::ended : Download::Phase::failed,
                              bytes};
            answerLater([id = job->download, event] {
                open--;
                tell(id, event);
            });
        } else {
            answerLater([job, reply = WebReply{!arrived, int(status), arrived ? job->body : ""}] {
                open--;
                if (job->onReply) job->onReply(reply);
            });
        }
        std::lock_guard guard(lock_);
        requests_ -= !job->download;
        if (requests_ == 0) idle_.notify_all();
    }

    void release(CURL* handle, Job& job) {
        curl_multi_remove_handle(multi_, handle);
        curl_easy_cleanup(handle);
        curl_slist_free_all(std::exchange(job.headers, nullptr));
    }

    CURLM* multi_;
    std::atomic<bool> ending_ = false;
    std::mutex lock_;
    std::condition_variable idle_;
    std::vector<std::unique_ptr<Job>> waiting_;
    int requests_ = 0;  // not answered yet
    std::thread thread_;
};

std::unique_ptr<Worker> worker;

Worker& theWorker() {
    static bool prepared = curl_global_init(CURL_GLOBAL_DEFAULT) == 0;
    if (!worker && prepared) worker = std::make_unique<Worker>();
    return *worker;
}

void askOwnServer(WebRequest request, std::function<void(const WebReply&)> onReply) {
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
    if (!downloads.contains(id)) return;
    bool isComplete = !reply.isError && reply.status >= 200 && reply.status < 300 &&
                      (size <= 0 || double(reply.text.size()) == size);
    bool kept = isComplete && writeFile(file, reply.text);
    tell(id, {url, kept ? Download::Phase::ended : Download::Phase::failed, double(reply.text.size())});
}

}  // namespace

void answerLater(std::function<void()> answer) {
    std::lock_guard guard(answersLock);
    answers.push_back(std::move(answer));
}

void send(WebRequest request, std::function<void(const WebReply&)> onReply) {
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
    auto found = downloads.find(std::exchange(id, 0));
    if (found == downloads.end()) return;
    *found->second.cancelled = true;
    downloads.erase(found);
}

void answerRequestsBy(std::function<WebReply(const WebRequest&)> server) { ownServer = std::move(server); }

int openRequests() { return open; }

namespace steps {

void resetNetwork() {
    worker.reset();
    ownServer = nullptr;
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
    for (const auto& answer : std::exchange(gathered, {}))
        answer();
}

void flushRequests(double maxMs) {
    if (worker) worker->wait(maxMs);
}

}  // namespace steps
