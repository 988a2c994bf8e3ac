// SimulatedStore: the platform's store of builds that sell nothing. It asks before it "takes the money", and
// the local server keeps its book, so that a payment outlives the game.
#pragma once

#include "engine/life.h"
#include "engine/store.h"

#include <memory>
#include <set>

class SimulatedStore final : public Store {
public:
    SimulatedStore();
    ~SimulatedStore() override { life_->endLife(); }

    void init(std::function<void(const StoreTransaction&)> onTransaction) override;
    bool canMakePurchases() const override { return !isForbidden_; }
    bool canLoadProducts() const override { return true; }
    std::vector<std::string> availableStores() const override { return {"google"}; }
    void loadProducts(
        std::vector<std::string> ids,
        std::function<void(std::vector<StoreProduct>, std::vector<std::string>)> onLoaded) override;
    void purchase(const std::string& id) override;
    bool isAsking() const override;
    void restore() override {}
    void consume(std::vector<std::string> ids) override;
    void finishTransaction(const StoreTransaction& transaction) override;

private:
    using Answer = std::function<void(const Value& reply)>;

    // Absent when nothing came, after some tries.
    void ask(const std::string& command, Value request, Answer onAnswer = {}, int tries = 1);
    void hearOfPayments();
    void report(const Value& reply);
    void end(const std::string& state, const std::string& id);
    void pay(const std::string& id);

    std::shared_ptr<Visit> life_ = std::make_shared<Visit>();
    std::string buyer_;  // the store's own account, which no game account changes
    std::function<void(const StoreTransaction&)> onTransaction_;
    std::map<std::string, StoreProduct> products_;
    std::uint64_t question_ = 0;
    std::string asked_;  // the product that it names
    bool isForbidden_ = false;
};
