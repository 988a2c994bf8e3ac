// Takes an account over from another device, with the code and the password that were issued there.
#pragma once

#include "engine/textfield.h"
#include "ui/general_button.h"

class AccountTransfer {
public:
    // `layer` is the topmost one of the title.
    explicit AccountTransfer(const Ref<Group>& layer) : layer_(layer) {}

    // Warns first, since the account that was played here is left behind.
    void open();
    // The keyboard goes when the player touches anything else.
    void dropFocus();

private:
    void buildDialog();
    Ref<TextField> addField(const std::string& label, double y, bool hidden);
    void greyExecute();
    void execute();

    Ref<Group> layer_, dialog_;
    Ref<TextField> code_, password_;
    Ref<GeneralButton> okbutton_;
};
