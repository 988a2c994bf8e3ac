// Store: the shop of the platform that sells packs for real money. The game knows only this face, so that a
// simulated store and a real one can be exchanged.
#pragma once

#include "engine/value.h"

#include <functional>
#include <string>
#include <vector>

struct StoreProduct {
    std::string productIdentifier;
    std::string title = {};
    std::string localizedPrice = {};
    double price = 0;
};

struct StoreTransaction {
    // "purchased", "restored", "revoked", "refunded", "cancelled", "failed"; "pending" is not decided yet and
    // comes again.
    std::string state;
    std::string productIdentifier;
    std::string identifier = {};
    std::string receipt = {};
    std::string signature = {};
    double originalDate = 0;
};

class Store {
public:
    virtual ~Store() = default;

    // Reports at each start what was paid for and is not finished yet.
    virtual void init(std::function<void(const StoreTransaction&)> onTransaction) = 0;
    virtual bool canMakePurchases() const = 0;
    virtual bool canLoadProducts() const = 0;
    virtual std::vector<std::string> availableStores() const = 0;
    virtual void loadProducts(
        std::vector<std::string> ids,
        std::function<void(std::vector<StoreProduct> known, std::vector<std::string> rejected)> onLoaded) = 0;
    virtual void purchase(const std::string& id) = 0;
    // Its own questions lie over the game.
    virtual bool isAsking() const = 0;
    virtual void restore() = 0;
    virtual void consume(std::vector<std::string> ids) = 0;
    virtual void finishTransaction(const StoreTransaction& transaction) = 0;
};
