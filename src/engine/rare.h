// Rare: a part that few objects have; where there is none it takes the room of a pointer.
#pragma once

#include <memory>
#include <optional>

template <typename T>
class Rare {
public:
    Rare& operator=(std::optional<T> part) {
        part_ = part ? std::make_unique<T>(std::move(*part)) : nullptr;
        return *this;
    }
    void reset() { part_.reset(); }

    explicit operator bool() const { return bool(part_); }
    T& operator*() const { return *part_; }
    T* operator->() const { return part_.get(); }

private:
    std::unique_ptr<T> part_;
};
