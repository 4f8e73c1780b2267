// The maker's web service, as far as the program can tell: accounts, the presets that they share, and what they have bought.
// Any thread.
#pragma once

#include <standin/Server.h>

namespace standin
{
    class Community
    {
    public:
        explicit Community (Server&);

        struct Account
        {
            juce::String email, password, firstName, lastName;
            bool isAdmin = false;
        };

        struct Preset
        {
            juce::String uniqueId, name, productId, fileType = "tzfont";
            std::string bytes;
            juce::String owner;                       // his e-mail address
            juce::String children, neededProducts;    // with commas between
            std::map<juce::String, double> ratings;   // by e-mail address
            juce::StringArray comments;
            int downloads = 0;
            bool isActive = true, isDeleted = false;
            juce::String fileName {};                 // on the server; none: after its id
        };

        enum Filter { all = 1, mine = 2, threeStars = 4, fourStars = 8, deleted = 16 };

        void addAccount (const Account&);
        void addPreset (const Preset&);
        void addPurchase (const juce::String& email, const juce::String& name, const juce::String& address, const juce::String& fileName,
                          juce::int64 size);

        std::optional<Preset> findPreset (const juce::String& uniqueId) const;
        juce::String pathOf (const Preset&) const;    // of its file on the server
        std::vector<Request> requests (const juce::String& action) const;

    private:
        struct Purchase { juce::String email, name, address, fileName; juce::int64 size; };
        struct Question;

        juce::String answer (const Request&);
        juce::String signIn (const Request&);
        juce::String answerAnybody (const Question&);
        juce::String answerCustomer (const Question&);
        juce::String list (const Question&) const;
        Answer file (const Request&) const;
        Answer commentsPage (const Request&) const;

        Server& server;
        mutable std::mutex lock;
        std::vector<Account> accounts;
        std::vector<Preset> presets;                  // the place of each is its number
        std::vector<Purchase> purchases;
        std::map<juce::String, std::size_t> sessions;
    };
}
