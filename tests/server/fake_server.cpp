/*
 * Each request is recorded in asked before the current reply function answers it, so a reply can
 * count the requests. Until a test changes it, the answer is an empty text with status 200.
 */
#include "tests/server/fake_server.h"

#include "app/fill_services.h"
#include "shell/setting.h"

FakeServer::FakeServer() {
    readSetting("http://game.test");
    fillServices();
    answer("");
    answerRequestsBy([this](const WebRequest& request) {
        asked.push_back(request);
        return reply(request);
    });
}

void FakeServer::answer(const std::string& text) {
    reply = [text](const WebRequest&) { return WebReply{.status = 200, .text = text}; };
}

void FakeServer::beSilent() {
    reply = [](const WebRequest&) { return WebReply{.isError = true}; };
}

void FakeServer::settle() {
    frames(1);
    framesUntil([] { return openRequests() == 0; });
}
