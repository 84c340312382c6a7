/*
 * Draws one message of the chat in one of three forms: the greeting, the user's question with its
 * files, or an answer. Questions and answers are wrapped in a boundary, the greeting is not.
 * Pressing the picture of a sent image puts a preview into the shared view state.
 */
import { memo } from "react";
import { Icon } from "../../../ui/icons/Icon";
import { WrennaBust } from "../../../ui/illustrations/MascotPanel";
import { formatFileSize } from "../../tasks/files/attachments";
import { useAssistant } from "../assistant";
import { ThumbImage } from "../cards/thumbs";
import { isGreeting } from "../greeting";
import type { AssistantMessage, SentFile } from "../message";
import { MessageBoundary } from "../turn/MessageBoundary";
import { Answer } from "./Answer";

interface MessageViewProps {
  /**
   * The memo compares props by identity, so a changed message has to arrive as a new object. One
   * altered in place would not be drawn again by its parent.
   */
  message: AssistantMessage;
  holdsNewestDraft: boolean;
}

/** Drawn once: while an answer appears, the others stay as they are. */
export const MessageView = memo(function MessageView({ message, holdsNewestDraft }: MessageViewProps) {
  // This is tested before the role, because a greeting would otherwise be drawn as an answer.
  if (isGreeting(message)) return <Greeting text={message.text} />;
  return (
    <MessageBoundary>
      {message.role === "user" ? (
        <Question message={message} />
      ) : (
        <Answer message={message} holdsNewestDraft={holdsNewestDraft} />
      )}
    </MessageBoundary>
  );
});

const Greeting = ({ text }: { text: string }) => (
  <div className="greeting">
    <WrennaBust />
    <p>{text}</p>
  </div>
);

const Question = ({ message: { text, files = [] } }: { message: AssistantMessage }) => (
  <div className="asked">
    {files.map((file, index) => (
      <FileRow key={index} {...file} />
    ))}
    <p>{text}</p>
  </div>
);

function FileRow({ name, size, kind, thumb, original }: SentFile) {
  const { view } = useAssistant();
  const icon = <Icon name={kind === "pdf" ? "pdf" : "file"} />;
  // Only the thumbnail of an image is given this handler. PDFs and other files show a plain icon
  // that cannot be pressed.
  const open = () => view.set({ preview: { title: name, file: original, src: thumb } });
  return (
    <div className="file">
      {kind === "image" ? <ThumbImage src={thumb} size={64} alt={name} onOpen={open} /> : icon}
      <span>
        {name} <small>{formatFileSize(size)}</small>
      </span>
    </div>
  );
}
