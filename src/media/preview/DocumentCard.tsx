/*
 * Draws a card with a file's name, its size and a link that downloads it from the url. It loads
 * nothing itself and keeps no state.
 */
import { translate } from '@/i18n/translate';
import { savedName } from '@/media/load/savedName';
import { formatBytes } from '@/ui/format';
import { FileTextIcon } from '@/ui/icons';

interface DocumentCardProps {
  /**
   * When null, a translated word stands as the heading, while savedName gets the null itself.
   */
  fileName: string | null;
  /**
   * Null and 0 both leave out the size, together with the dot after it.
   */
  fileSize: number | null;
  url: string;
}

/** For what this app cannot show. */
export function DocumentCard({ fileName, fileSize, url }: DocumentCardProps) {
  return (
    <div className="document-card">
      <FileTextIcon size={40} />
      <b dir="auto">{fileName ?? translate('Document')}</b>
      <p>
        {fileSize ? (
          <>
            <bdi>{formatBytes(fileSize)}</bdi>
            {' · '}
          </>
        ) : null}
        {translate('This format opens with a compatible app.')}
      </p>
      <a className="button button-primary" href={url} download={savedName(fileName)}>
        {translate('Open or save')}
      </a>
    </div>
  );
}
