// A film, sound or picture that was made to do harm, or is just damaged, can keep its reader busy for hours, take all memory or end the
// program, and libraries have ever new ways to fall for it. So other processes read them for the program. They may take only so much time
// and memory, reach neither the network nor other files of the user's than the one that they read, and end as soon as nobody waits for them.
#pragma once

#include <platform/media/Media.h>

namespace media
{
    class ReadingProcess
    {
        struct Message;
        struct Line;

    public:
        // At the beginning of main(), while there are no other threads: each of these processes is a copy of what the program is then, and
        // can call all its functions. Without it, or when the system has no process to give, the program reads files itself.
        static void prepare();

        // What such a process sees of the program that it reads for.
        class Program
        {
        public:
            Program (Line& l, juce::int64 lengthOfFile, int begunWith, Input own)
                : line (l), length (lengthOfFile), numFirst (begunWith), file (std::move (own)) {}

            Input getFile() const;                    // once. The bytes of others than a LocalFile come from the program
            juce::MemoryBlock readFile() const;       // the same, as a whole. Throws when some of it is missing
            uint8_t* getRoom (size_t bytes) const;    // which the program sees as well, for all that is long. The next call may move it

            // Answers the program's questions until it needs the file no more. What `answer` throws is thrown there. While the program
            // uses an answer, `prepare` can do what it will ask for next.
            template <typename Question, typename Answer>
            void serve (Answer answer, const std::function<void()>& prepare = [] {}) const
            {
                for (Question question; hear (&question, sizeof (question)); prepare())
                    reply ([&]
                    {
                        const auto given = answer (std::as_const (question));
                        say (&given, sizeof (given));
                    });
            }

        private:
            friend class ReadingProcess;
            bool hear (void* question, size_t bytes) const;
            void say (const void* answer, size_t bytes) const;
            void reply (const std::function<void()>&) const;

            Line& line;
            const juce::int64 length;
            const int numFirst;    // bytes that came along
            mutable Input file;
        };

        using Work = void (*) (const Program&);

        // Null: there is none. The file has to live as long.
        static std::unique_ptr<ReadingProcess> begin (Work, juce::InputStream& file);
        ~ReadingProcess();

        // Throws what the other process throws, or that the file has ended it: then there are no more answers.
        template <typename Answer, typename Question>
        Answer ask (const Question& question)
        {
            Answer answer;
            ask (&question, sizeof (question), &answer, sizeof (answer));
            return answer;
        }

        const uint8_t* getRoom (size_t bytes) const;
        bool isAlive() const    { return line != nullptr; }
        void end();             // it isn't kept for the next file, as it may still be busy with this one

        // Such a process may work for so long, in seconds of a processor, until it has answered or begins the next step.
        static constexpr double longestStep = 30;
        static void beginStep (double seconds = longestStep);
        static void beginStepAt (juce::int64 placeInFile, juce::int64& furthest);    // who reads on has work to do

        // The drive has a fault, or has gone. For libraries that would be the file's end: a film would stand still from there on.
        static void endWithFile();

        static inline std::atomic<bool> isWanted { true };    // not by tests of what the readers themselves take

        // For tests: what one that was taken over by its file may answer
        static inline std::function<void (void* answer, size_t bytes)> spoil;

    private:
        ReadingProcess (Work, juce::InputStream&);
        bool beginAnew();
        void ask (const void* question, size_t bytes, void* answer, size_t bytesOfAnswer);
        void await (Message&);
        void sendBytes (const Message& wanted);
        [[noreturn]] void fail();

        using Idle = std::vector<std::unique_ptr<Line>>;
        static Idle& getIdle();
        static std::unique_ptr<Line> takeIdle();
        static std::unique_ptr<Line> makeNew();
        [[noreturn]] static void makeProcesses (int program);
        static bool awaitFile (const Line&);
        [[noreturn]] static void work (std::unique_ptr<Line>);

        const Work reader;
        juce::InputStream& file;
        std::unique_ptr<Line> line;    // null: it has ended
        bool isNew = false, hasBegun = false;
    };

    void copyBytes (void* to, const void* from, size_t number);    // by all cores, when there are many
}
