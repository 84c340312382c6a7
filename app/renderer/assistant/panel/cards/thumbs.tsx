import { type ReactNode, useEffect, useState } from "react";
import { Icon } from "../../../ui/icons/Icon";
import "./cards.css";

interface ThumbProps {
  src?: string;
  /** Edge length in pixels at interface scale 1. */
  size: number;
  onOpen?: () => void;
}

interface ThumbImageProps extends ThumbProps {
  alt?: string;
  /** What the button does that the picture is when it can be opened. */
  openTitle?: string;
  fallback?: ReactNode;
}

/** A small square picture; an icon where there is none, or where it cannot be shown. */
export function ThumbImage({ src, size, alt = "", onOpen, openTitle = "点击查看大图", fallback }: ThumbImageProps) {
  const [broken, setBroken] = useState<string>();
  if (!src || broken === src) return fallback ?? <Icon name="image" size={14} />;
  const edge = `${size / 12}rem`;
  const picture = <img src={src} alt={alt} onError={() => setBroken(src)} />;
  const box = { className: "file-thumb", style: { width: edge, height: edge } };
  if (!onOpen) return <span {...box}>{picture}</span>;
  return (
    <button type="button" {...box} title={openTitle} onClick={onOpen}>
      {picture}
    </button>
  );
}

export const PdfThumbImage = ({ name, ...thumb }: ThumbProps & { name: string }) => (
  <ThumbImage {...thumb} alt={`${name} 首页`} openTitle="点击查看首页" fallback={<Icon name="pdf" size={14} />} />
);

/** A picture that is still on its way into the conversation. */
export function FileThumb({ file, size, onOpen }: Omit<ThumbProps, "src"> & { file: Blob }) {
  const [address, setAddress] = useState<string>();
  useEffect(() => {
    const made = URL.createObjectURL(file);
    setAddress(made);
    return () => URL.revokeObjectURL(made);
  }, [file]);
  return <ThumbImage src={address} size={size} onOpen={onOpen} />;
}
